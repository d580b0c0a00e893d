/*
 * Splits a fragment into what an element takes: one class, a style object and the aria attributes.
 */
import { classNames } from '../utils/classNames.ts';
import type { Fragment } from './interpolation.ts';

/**
 * The result also holds the aria attributes, which aren't listed here. Spreading it onto an
 * element passes them on.
 */
export interface InterpolatedProps {
  readonly class: string;
  readonly style: Readonly<Record<string, string | number | null>>;
}

/**
 * null counts, as it clears a style property. Booleans and objects don't, so they are dropped.
 */
const isStyleValue = (value: unknown): value is string | number | null =>
  typeof value === 'string' || typeof value === 'number' || value === null;

/** Returns the props of an element with its own class and the result of an interpolation. */
export function propsOf(baseClass: string, { class: added, ...others }: Fragment): InterpolatedProps {
  const style: Record<string, string | number | null> = {};
  const attributes: Record<string, unknown> = {};
  for (const [key, value] of Object.entries(others)) {
    // The name is tested before the value, since aria-hidden is a boolean and would be dropped as
    // a style.
    if (key.startsWith('aria-')) attributes[key] = value;
    else if (isStyleValue(value)) style[key] = value;
  }
  return { ...attributes, class: classNames([baseClass, added]), style };
}
