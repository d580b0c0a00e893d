import './icons.css';
import { Matrix } from '../geom/matrix.ts';
import type { Context } from './context.ts';

/** Icon of a class, as defined by a style sheet. */
export interface IconStyle {
  /** Text that the icon font shows as a single icon: one character, or the icon's name. */
  readonly character: string;
  /** Rotates or mirrors the icon. */
  readonly transform: Matrix;
}

/** Values for the whole page, by direction and class name, since style sheets can differ by direction. */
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
 * Reads values that style sheets define for class names. Reads all classes together, so that the browser calculates
 * styles only once. Classes without a value aren't cached, because their style sheet may load later.
 */
function readClasses<Value>(
  context: Context,
  names: readonly string[],
  { cache, read }: { cache: Map<string, Value>; read: (element: Element) => Value | undefined },
): void {
  const uncachedNames = [...new Set(names)].filter((name) => name && !cache.has(keyOf(context, name)));
  if (uncachedNames.length === 0) return;
  const host = document.createElement('div');
  Object.assign(host.style, { width: '0px', height: '0px', visibility: 'hidden' });
  const probes = uncachedNames.map((name) => {
    const probe = document.createElement('div');
    probe.className = name;
    host.append(probe);
    return { name, probe };
  });
  context.getContainer().append(host);
  for (const { name, probe } of probes) {
    const value = read(probe);
    if (value !== undefined) cache.set(keyOf(context, name), value);
  }
  host.remove();
}

/** Returns image URLs by name. A name with a dot is a URL. Other names are classes with a background image. */
export function getImageUrls(context: Context, names: readonly string[]): ReadonlyMap<string, string> {
  const classes = names.filter((name) => !name.includes('.'));
  readClasses(context, classes, { cache: images, read: readImage });
  return new Map(names.map((name) => [name, images.get(keyOf(context, name)) ?? name]));
}

export function getImageUrl(context: Context, name: string): string {
  return getImageUrls(context, [name]).get(name) ?? name;
}

/** Returns icons by class name. Classes without an icon are missing. */
export function getIconStyles(context: Context, names: readonly string[]): ReadonlyMap<string, IconStyle> {
  readClasses(context, names, { cache: icons, read: readIcon });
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
