/*
 * Renders a box from props: most become inline styles, alignSelf becomes a class, and aria props
 * become attributes.
 */
import type { ComponentChildren } from 'preact';
import {
  ariaInterpolations,
  borderInterpolations,
  colorInterpolations,
  dimensionInterpolations,
  flexitemInterpolations,
  mergeInterpolations,
  paddingInterpolations,
  propsOf,
} from '../interpolations/index.ts';

export const elementTypes = ['div', 'main', 'article', 'section', 'aside'] as const;

const interpolate = mergeInterpolations([
  ...Object.values(borderInterpolations),
  ...Object.values(dimensionInterpolations),
  ...Object.values(flexitemInterpolations),
  ...Object.values(colorInterpolations),
  ...Object.values(paddingInterpolations),
  ...Object.values(ariaInterpolations),
]);

type Props = Parameters<typeof interpolate>[0] & {
  /**
   * View renames this to Element, since JSX takes a lowercase tag for the name of an HTML element.
   */
  readonly as?: (typeof elementTypes)[number] | undefined;
  readonly children?: ComponentChildren;
};

/** Box whose border, size, colors and padding are set by props. */
export function View({ as: Element = 'div', children, ...props }: Props) {
  // The style is taken out to add boxSizing last, which makes a width include padding and border.
  // The class and the aria attributes stay in the rest.
  const { style, ...attributes } = propsOf('', interpolate(props));
  return (
    <Element {...attributes} style={{ ...style, boxSizing: 'border-box' }}>
      {children}
    </Element>
  );
}
