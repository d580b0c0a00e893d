// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","countries",{"GUF":["GUF","Frans-Guyana"],"BRA":["BRA","Brazilië"],"CHL":["CHL","Chili"],"TTO":["TTO","Trinidad en Tobago"],"FLK":["FLK","Falklandeilanden"],"ARG":["ARG","Argentinië"]}]);
