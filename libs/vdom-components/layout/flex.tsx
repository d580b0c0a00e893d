/*
 * Renders a div whose layout comes from props: the interpolation turns them into a fragment, and
 * propsOf makes class and style of it. Props that no interpolation reads don't reach the element.
 * Center sets its alignment after the caller's props, so only its size can be overridden.
 */
import type { ComponentChildren } from 'preact';
import {
  boxAlignmentInterpolations,
  dimensionInterpolations,
  flexboxInterpolations,
  flexitemInterpolations,
  mergeInterpolations,
  propsOf,
} from '../interpolations/index.ts';
import './layout.css';

const interpolate = mergeInterpolations([
  ...Object.values(dimensionInterpolations),
  ...Object.values(flexboxInterpolations),
  ...Object.values(flexitemInterpolations),
  ...Object.values(boxAlignmentInterpolations),
]);

/**
 * Derived from the interpolations, so adding one above also adds its prop.
 */
export type FlexProps = Parameters<typeof interpolate>[0] & { readonly children?: ComponentChildren };

/** Arranges its children in a row or a column. */
export const Flex = ({ children, ...props }: FlexProps) => (
  <div {...propsOf('kx-flex', interpolate(props))}>{children}</div>
);

/** Fills its container, and centers its children. */
export const Center = ({ width = '100%', height = '100%', ...props }: FlexProps) => (
  <Flex {...props} width={width} height={height} justify="center" align="center" />
);
