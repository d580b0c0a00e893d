// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","아프리카"],"AS":["AS","아시아"],"AU":["AU","오스트레일리아"],"EU":["EU","유럽"],"NA":["NA","북아메리카"],"SA":["SA","남아메리카"]}]);
