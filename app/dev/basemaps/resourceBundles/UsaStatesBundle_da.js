// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","states",{"CA":["CA","Californien"],"DC":["DC","Washington D.C."]}]);
