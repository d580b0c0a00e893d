// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["АФ","Африка"],"AS":["АЗ","Азия"],"AU":["АВ","Австралия"],"EU":["ЕВ","Европа"],"NA":["СА","Северная Америка"],"SA":["ЮА","Южная Америка"]}]);
