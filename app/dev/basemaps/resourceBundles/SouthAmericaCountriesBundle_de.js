// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","countries",{"GUF":["GUF","Französisch-Guayana"],"BRA":["BRA","Brasilien"],"TTO":["TTO","Trinidad und Tobago"],"FLK":["FLK","Falklandinseln"],"BOL":["BOL","Bolivien"],"ARG":["ARG","Argentinien"],"COL":["COL","Kolumbien"]}]);
