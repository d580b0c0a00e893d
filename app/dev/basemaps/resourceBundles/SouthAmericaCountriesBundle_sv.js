// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","countries",{"GUF":["GUF","Franska Guyana"],"SUR":["SUR","Surinam"],"BRA":["BRA","Brasilien"],"TTO":["TTO","Trinidad och Tobago"],"FLK":["FLK","Falklandsöarna"]}]);
