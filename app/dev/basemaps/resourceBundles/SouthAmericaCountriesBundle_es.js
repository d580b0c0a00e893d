// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","countries",{"GUF":["GUF","Guayana Francesa"],"SUR":["SUR","Surinam"],"BRA":["BRA","Brasil"],"TTO":["TTO","Trinidad y Tobago"],"FLK":["FLK","Islas Malvinas"],"PER":["PER","Perú"]}]);
