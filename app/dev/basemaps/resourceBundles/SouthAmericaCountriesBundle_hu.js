// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["southAmerica","countries",{"GUF":["GUF","Francia Guyana"],"BRA":["BRA","Brazília"],"TTO":["TTO","Trinidad és Tobago"],"FLK":["FLK","Falkland-szigetek"],"BOL":["BOL","Bolívia"],"ARG":["ARG","Argentína"],"COL":["COL","Kolumbia"]}]);
