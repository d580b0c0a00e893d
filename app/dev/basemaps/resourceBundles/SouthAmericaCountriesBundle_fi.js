// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","countries",{"GUF":["GUF","Ranskan Guayana"],"BRA":["BRA","Brasilia"],"TTO":["TTO","Trinidad ja Tobago"],"FLK":["FLK","Falklandinsaaret"],"ARG":["ARG","Argentiina"],"COL":["COL","Kolumbia"]}]);
