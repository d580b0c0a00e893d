// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["world","continents",{"AF":["AF","アフリカ"],"AS":["AS","アジア"],"AU":["AU","オーストラリア"],"EU":["EU","ヨーロッパ"],"NA":["NA","北アメリカ大陸"],"SA":["SA","南アメリカ"]}]);
