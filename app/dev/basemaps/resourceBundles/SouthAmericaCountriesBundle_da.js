// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","countries",{"GUF":["GUF","Fransk Guyana"],"SUR":["SUR","Surinam"],"BRA":["BRA","Brasilien"],"TTO":["TTO","Trinidad og Tobago"],"FLK":["FLK","Falklandsøerne"]}]);
