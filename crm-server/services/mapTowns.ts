import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Json, JsonObject } from '../route.ts';

/** Size of the cells in which the app's map stores its towns, in degrees. */
const cellSize = 10;
/** Maximum distance of a town from a known address, in degrees. */
const reach = 0.5;

type Town = readonly [name: string, latitude: number, longitude: number];

const toPoint = (position: Json | undefined) => String(position).split(',').map(Number);

async function readCell(file: string): Promise<readonly Town[]> {
  // Areas without towns, such as most of the sea, have no file.
  const content = await readFile(file, 'utf8').catch(() => '[]');
  return JSON.parse(content);
}

/**
 * Returns the towns near the known addresses as further addresses. The app's map shows these towns, so users search for
 * them. `site` is the folder of the built app.
 */
export async function readMapTowns(site: string, known: readonly JsonObject[]): Promise<readonly JsonObject[]> {
  const points = known.map(({ position }) => toPoint(position));
  const files = new Set(
    points.map((point) => `${point.map((degrees) => Math.floor(degrees / cellSize)).join('_')}.json`),
  );
  const towns = (await Promise.all([...files].map((file) => readCell(join(site, 'towns', file))))).flat();
  const knownNames = new Set(known.map(({ fullAddress }) => String(fullAddress).split(',')[0]));
  const isNear = ([, latitude, longitude]: Town) =>
    points.some(([y = 0, x = 0]) => Math.abs(y - latitude) < reach && Math.abs(x - longitude) < reach);
  return towns
    .filter((town) => !knownNames.has(town[0]) && isNear(town))
    .map(([fullAddress, ...point]) => ({ fullAddress, position: point.join() }));
}
