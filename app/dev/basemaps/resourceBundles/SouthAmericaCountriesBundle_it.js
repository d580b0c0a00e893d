// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","countries",{"GUF":["GUF","Guyana Francese"],"BRA":["BRA","Brasile"],"CHL":["CHL","Cile"],"TTO":["TTO","Trinidad e Tobago"],"FLK":["FLK","Isole Falkland"],"PER":["PER","Perù"]}]);
