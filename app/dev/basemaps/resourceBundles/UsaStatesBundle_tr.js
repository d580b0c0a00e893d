// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","states",{"CA":["CA","Kaliforniya"],"NC":["NC","Kuzey Karolina"],"ND":["ND","Kuzey Dakota"],"SC":["SC","Güney Karolina"],"SD":["SD","Güney Dakota"]}]);
