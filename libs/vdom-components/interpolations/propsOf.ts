import { classNames } from '../utils/classNames.ts';
import type { Fragment } from './interpolation.ts';

export interface InterpolatedProps {
  readonly class: string;
  readonly style: Readonly<Record<string, string | number | null>>;
}

const isStyleValue = (value: unknown): value is string | number | null =>
  typeof value === 'string' || typeof value === 'number' || value === null;

/** The props of an element that has a class of its own, and what an interpolation adds to it. */
export function propsOf(baseClass: string, { class: added, ...others }: Fragment): InterpolatedProps {
  const style: Record<string, string | number | null> = {};
  const attributes: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(others)) {
    if (key.startsWith('aria-')) attributes[key] = value;
    else if (isStyleValue(value)) style[key] = value;
  }
  return { ...attributes, class: classNames([baseClass, added]), style };
}
