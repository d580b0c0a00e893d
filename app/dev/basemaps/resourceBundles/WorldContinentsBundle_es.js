// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","África"],"EU":["EU","Europa"],"NA":["NA","América del Norte"],"SA":["SA","Sudamérica"]}]);
