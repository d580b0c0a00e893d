import { PixelMap } from '../../../plx/util/pixelMap.ts';
import type { MarkerInfo } from './markerInfo.ts';

/** From this number of points on, hidden markers are left out and nothing is animated. */
export const FILTER_THRESHOLD_SCATTER_BUBBLE = 1000;

/** A marker surely hides what is behind it up to this distance from its center. As a share of its size. */
const COVERING_SHARE = 0.4;

/** Puts smaller markers in front of larger ones, so that both are visible. */
export const sortMarkerInfos = (infos: readonly MarkerInfo[]): readonly MarkerInfo[] =>
  infos.toSorted((one, other) => other.size - one.size);

export function checkPixelMap(map: PixelMap, x: number, y: number, size: number): boolean {
  const half = size / 2;
  const start = (center: number) => Math.max(0, Math.floor(center - half));
  const end = (center: number) => Math.max(0, Math.ceil(center + half));
  return map.isObscured(start(x), start(y), end(x), end(y));
}

export function updatePixelMap(map: PixelMap, x: number, y: number, size: number, alpha: number): void {
  const reach = COVERING_SHARE * size;
  const toPixel = (coord: number) => Math.max(0, Math.round(coord));
  if (alpha > 0) map.obscure(toPixel(x - reach), toPixel(y - reach), toPixel(x + reach), toPixel(y + reach), alpha);
}

/** Removes markers that are hidden by later ones. Keeps the order. */
export function dropHiddenMarkers(
  infos: readonly MarkerInfo[],
  getAlpha: (info: MarkerInfo) => number,
): readonly MarkerInfo[] {
  // A full cell of a coarse map represents all pixels in it.
  const map = new PixelMap(25, new PixelMap(5, new PixelMap(1)));
  const visible = infos.toReversed().filter((info) => {
    const { x, y, size, markerDisplayed } = info;
    if (checkPixelMap(map, x, y, size)) return false;
    const alpha = markerDisplayed ? getAlpha(info) : 0;
    updatePixelMap(map, x, y, size, alpha);
    return alpha > 0;
  });
  return visible.toReversed();
}
