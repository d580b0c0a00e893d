// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Afryka"],"AS":["AS","Azja"],"EU":["EU","Europa"],"NA":["NA","Ameryka Północna"],"SA":["SA","Ameryka Południowa"]}]);
