import './icons.css';
import { Matrix } from '../geom/matrix.ts';
import type { Context } from './context.ts';

/** How a style sheet draws an icon. */
export interface IconStyle {
  /** What the icon font shows as one drawing: a single character, or the name of the icon. */
  readonly character: string;
  /** Turns or mirrors it. */
  readonly transform: Matrix;
}

/** Style sheets can differ by direction, and the page keeps what it once found. */
const images = new Map<string, string>();
const icons = new Map<string, IconStyle>();
const keyOf = (context: Context, name: string) => `${context.getReadingDirection() ?? ''} ${name}`;

const readImage = (element: Element) =>
  /url\((.*)\)$/.exec(getComputedStyle(element).backgroundImage)?.[1]?.replace(/['"]/g, '');

function readIcon(element: Element): IconStyle | undefined {
  const { content, transform } = getComputedStyle(element, '::before');
  const character = /^["']([^"']+)/.exec(content)?.[1];
  if (character === undefined) return undefined;
  const [a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0] = transform.match(/-?[\d.]+(e-?\d+)?/g)?.map(Number) ?? [];
  return { character, transform: new Matrix(a, c, b, d, tx, ty) };
}

/**
 * Reads by class name what style sheets say, all in one go, so that the page is styled once. What they do not say yet is not
 * remembered: they may come with a later part of the app.
 */
function readClasses<Value>(
  context: Context,
  names: readonly string[],
  { known, read }: { known: Map<string, Value>; read: (element: Element) => Value | undefined },
): void {
  const missing = [...new Set(names)].filter((name) => name && !known.has(keyOf(context, name)));
  if (missing.length === 0) return;
  const host = document.createElement('div');
  Object.assign(host.style, { width: '0px', height: '0px', visibility: 'hidden' });
  const probes = missing.map((name) => {
    const probe = document.createElement('div');
    probe.className = name;
    host.append(probe);
    return { name, probe };
  });
  context.getContainer().append(host);
  for (const { name, probe } of probes) {
    const value = read(probe);
    if (value !== undefined) known.set(keyOf(context, name), value);
  }
  host.remove();
}

/** Pictures by name: a name is an address when it has a dot, and else a class with a background image. */
export function getImageUrls(context: Context, names: readonly string[]): ReadonlyMap<string, string> {
  const classes = names.filter((name) => !name.includes('.'));
  readClasses(context, classes, { known: images, read: readImage });
  return new Map(names.map((name) => [name, images.get(keyOf(context, name)) ?? name]));
}

export function getImageUrl(context: Context, name: string): string {
  return getImageUrls(context, [name]).get(name) ?? name;
}

/** Those classes are missing that have no icon. */
export function getIconStyles(context: Context, names: readonly string[]): ReadonlyMap<string, IconStyle> {
  readClasses(context, names, { known: icons, read: readIcon });
  return new Map(
    names.flatMap((name) => {
      const icon = icons.get(keyOf(context, name));
      return icon ? [[name, icon] as const] : [];
    }),
  );
}

export function getIconStyle(context: Context, name: string): IconStyle | undefined {
  return getIconStyles(context, [name]).get(name);
}
