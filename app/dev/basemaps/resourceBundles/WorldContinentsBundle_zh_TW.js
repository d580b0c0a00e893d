// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","非洲"],"AS":["AS","亞洲"],"AU":["AU","澳洲"],"EU":["EU","歐洲"],"NA":["NA","北美洲"],"SA":["SA","南美洲"]}]);
