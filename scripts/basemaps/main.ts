// node --import ./scripts/ts.mjs scripts/basemaps/main.ts: draws the base maps of the thematic map anew.
import { mkdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { root } from '../install.mjs';
import { describeContinentalMaps, describeWorld } from './countries.ts';
import { describeUsa } from './usa.ts';

const folder = join(root, 'app/dev/basemaps');

const outlines = 'Outlines: Natural Earth, in the public domain.';
const usaOutlines = 'Outlines: United States Census Bureau, in the public domain.';
const cities = 'Cities: GeoNames (geonames.org), CC BY 4.0.';

const sourceOf = (basemap: string, layer: string) =>
  layer === 'cities' ? cities : basemap === 'usa' ? usaOutlines : outlines;

await rm(folder, { recursive: true, force: true });
await mkdir(folder, { recursive: true });
for (const record of [...describeContinentalMaps(), ...describeWorld(), ...describeUsa()]) {
  const [basemap, layer] = record;
  const script = `// Written by scripts/basemaps. ${sourceOf(basemap, layer)}
(globalThis.PlxBaseMapManager ??= { _UNPROCESSED_MAPS: [[], [], []] })._UNPROCESSED_MAPS[0].push(${JSON.stringify(record)});
`;
  await writeFile(join(folder, `kxthematicmap-${basemap}-${layer}.js`), script);
}
