// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","Afrikka"],"AS":["AS","Aasia"],"EU":["EU","Eurooppa"],"NA":["NA","Pohjois-Amerikka"],"SA":["SA","Etelä-Amerikka"]}]);
