// Written by scripts/basemaps. Names: mostly Unicode CLDR, Unicode License.
globalThis.PlxBaseMapManager._UNPROCESSED_MAPS[2].push(["usa","counties",{"DC_WASHINGTON":[null,"Waszyngton"],"NY_NEW_YORK":[null,"Nowy Jork"],"PA_PHILADELPHIA":[null,"Filadelfia"]}]);
