/*
 * Renders a box whose radius, height and width go through one merged interpolation. An undefined
 * height is left out instead of being passed on.
 */
import {
  borderInterpolations,
  dimensionInterpolations,
  mergeInterpolations,
  propsOf,
} from '../interpolations/index.ts';
import './skeleton.css';

const interpolate = mergeInterpolations([
  borderInterpolations.borderRadius,
  dimensionInterpolations.height,
  dimensionInterpolations.width,
]);

/**
 * Derived from the interpolation, so the props follow the list above.
 */
type Props = Parameters<typeof interpolate>[0];

/** Placeholder for content that is still loading. */
export const Skeleton = ({ borderRadius = '0', height, width = '100%' }: Props) => (
  <div {...propsOf('kx-skeleton-box', interpolate({ borderRadius, width, ...(height !== undefined && { height }) }))} />
);
