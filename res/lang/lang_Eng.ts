<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<!-- The texts in the sources are English. Another language starts as a copy of this file; the target
     update-translations then puts all texts in it. -->
<TS version="2.1" language="en" sourcelanguage="en"/>
