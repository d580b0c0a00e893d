// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","countries",{"GUF":["GUF","Guyana Franceză"],"BRA":["BRA","Brazilia"],"TTO":["TTO","Trinidad și Tobago"],"FLK":["FLK","Insulele Falkland"],"COL":["COL","Columbia"]}]);
