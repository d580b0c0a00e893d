/*
 * Renders a span that gets its look mainly from classes. Defaults fill in the props that aren't
 * given, the interpolation finds a class for each value, and propsOf puts kx-text in front. So
 * size "lg" alone gives kx-text-size-lg, besides the "inherit" classes for weight and variant.
 */
import type { ComponentChildren } from 'preact';
import { type Fragment, mergeInterpolations, propsOf } from '../interpolations/index.ts';
import { classOf, classTable } from '../interpolations/interpolation.ts';
import './text.css';

export const textSizes = ['2xs', 'xs', 'sm', 'md', 'lg', 'xl', 'inherit'] as const;
export const textWeights = ['normal', 'semiBold', 'bold', 'inherit'] as const;
export const textVariants = ['primary', 'secondary', 'disabled', 'danger', 'warning', 'success', 'inherit'] as const;

/**
 * Written out, since these class names don't contain the name of the prop, and "none" needs no
 * class.
 */
const truncations: Readonly<Record<'none' | 'clip' | 'ellipsis', string>> = {
  none: '',
  clip: 'kx-text-clip',
  ellipsis: 'kx-text-ellipsis',
};

/**
 * The line count can be any number, so it's an inline style beside a fixed class. 0 sets neither.
 */
const interpolate = mergeInterpolations([
  classOf('size', classTable('kx-text-size', textSizes)),
  classOf('weight', classTable('kx-text-weight', textWeights)),
  classOf('variant', classTable('kx-text-variant', textVariants)),
  classOf('hyphens', classTable('kx-text-hyphens', ['auto', 'none'] as const)),
  classOf('truncation', truncations),
  ({ lineClamp }: { readonly lineClamp?: number }): Fragment =>
    lineClamp ? { class: 'kx-text-line-clamp', webkitLineClamp: lineClamp } : {},
]);

type Props = Parameters<typeof interpolate>[0] & { readonly children?: ComponentChildren };

/**
 * Props are spread over these, so even an explicit undefined replaces a default, and then adds no
 * class.
 */
const defaults = {
  size: 'inherit',
  weight: 'inherit',
  variant: 'inherit',
  hyphens: 'auto',
  truncation: 'none',
} as const;

/** Text in one of the theme's sizes, weights and colors. */
export const Text = ({ children, ...props }: Props) => (
  <span {...propsOf('kx-text', interpolate({ ...defaults, ...props }))}>{children}</span>
);
