// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Afrika"],"AS":["Asya","Asya"],"AU":["AU","Avustralya"],"EU":["EU","Avrupa"],"NA":["NA","Kuzey Amerika"],"SA":["SA","Güney Amerika"]}]);
