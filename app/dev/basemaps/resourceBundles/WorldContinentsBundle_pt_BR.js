// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","África"],"AS":["AS","Ásia"],"AU":["AU","Austrália"],"EU":["EU","Europa"],"NA":["NA","América do Norte"],"SA":["AS","América do Sul"]}]);
