/*
 * Provides the padding of a container, either from its CSS style or from the measured gaps between
 * two drawn elements.
 */
import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { ContainerPadding } from '../layout/layoutNode.ts';

export const readPadding = (style: CSSStyle): ContainerPadding => ({
  top: style.getPadding('padding-top'),
  right: style.getPadding('padding-right'),
  bottom: style.getPadding('padding-bottom'),
  left: style.getPadding('padding-left'),
});

/** Measures the padding of a container that the application has drawn around its child nodes. */
export function measurePadding(container: Element, childNodes: Element, zoom: number): ContainerPadding {
  // Both rectangles are in screen pixels, so the gaps are divided by the zoom: 20 pixels at zoom 2
  // give 10.
  const [outer, inner] = [container.getBoundingClientRect(), childNodes.getBoundingClientRect()];
  return {
    top: (inner.top - outer.top) / zoom,
    right: (outer.right - inner.right) / zoom,
    bottom: (outer.bottom - inner.bottom) / zoom,
    left: (inner.left - outer.left) / zoom,
  };
}
