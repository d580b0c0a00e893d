/*
 * Renders a grid with tracks and gaps as inline styles and alignment as classes. Props that
 * neither of the two merged groups reads are dropped, not passed to the div.
 */
import type { ComponentChildren } from 'preact';
import {
  boxAlignmentInterpolations,
  gridInterpolations,
  mergeInterpolations,
  propsOf,
} from '../interpolations/index.ts';
import './layout.css';

const interpolate = mergeInterpolations([
  ...Object.values(gridInterpolations),
  ...Object.values(boxAlignmentInterpolations),
]);

type Props = Parameters<typeof interpolate>[0] & { readonly children?: ComponentChildren };

/** Arranges its children in rows and columns. */
export const Grid = ({ children, ...props }: Props) => (
  <div {...propsOf('kx-grid', interpolate(props))}>{children}</div>
);
