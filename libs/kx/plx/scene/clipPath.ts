/*
 * Collects the outline of a clip path as plain records of tag and attributes, under an id fixed at
 * construction, and touches no SVG elements itself.
 */
import { getPathString, type PathCommands } from '../geom/pathCommands.ts';
import { uniqueIds } from './uniqueIds.ts';

/** SVG element in a clip path. */
export interface ClipRegion {
  readonly tag: 'rect' | 'path' | 'polygon' | 'ellipse' | 'circle';
  readonly attributes: Readonly<Record<string, string | number | undefined>>;
}

/**
 * Visible area of a node: everything inside one of the regions. Add all regions before you set the clip path on a node.
 */
export class ClipPath {
  readonly #id: string;
  readonly #regions: ClipRegion[] = [];

  constructor(prefix = '') {
    // The prefix goes before "clip", so "a" requests an id based on "aclip".
    this.#id = uniqueIds.clipPath.next(`${prefix}clip`);
  }

  getId(): string {
    return this.#id;
  }

  getRegions(): readonly ClipRegion[] {
    // This is the live list, not a copy, so regions added later also appear in it.
    return this.#regions;
  }

  addRect(x: number, y: number, width: number, height: number, rx?: number, ry?: number): void {
    // A radius of 0 is stored as undefined, like an omitted one: rx 5 with ry 0 keeps only rx.
    this.#regions.push({ tag: 'rect', attributes: { x, y, width, height, rx: rx || undefined, ry: ry || undefined } });
  }

  addPath(path: string | PathCommands): void {
    this.#regions.push({ tag: 'path', attributes: { d: typeof path === 'string' ? path : getPathString(path) } });
  }

  addPolygon(points: string | readonly number[]): void {
    // Numbers alternate between x and y: [0, 0, 10, 5] becomes "0 0 10 5".
    const text = typeof points === 'string' ? points : points.join(' ');
    this.#regions.push({ tag: 'polygon', attributes: { points: text } });
  }

  addEllipse(cx: number, cy: number, rx: number, ry: number): void {
    this.#regions.push({ tag: 'ellipse', attributes: { cx, cy, rx, ry } });
  }

  addCircle(cx: number, cy: number, r: number): void {
    this.#regions.push({ tag: 'circle', attributes: { cx, cy, r } });
  }
}
