import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { toStyle } from '../treeNode.ts';
import type { HeaderDefaults, HeaderOptions, HeaderStyleKey } from './treemapOptions.ts';

interface HeaderState {
  readonly defaults: HeaderDefaults;
  readonly headerOptions: HeaderOptions | undefined;
  readonly isBold: boolean;
  /** Readable text color on the node's own color. Undefined if the title bar has another color. */
  readonly colorOnNode: string | undefined;
}

/**
 * Returns the style of the label in a title bar. Styles from the application override those for the state of the node.
 */
export function getHeaderLabelStyle(
  { defaults, headerOptions, isBold, colorOnNode }: HeaderState,
  key: HeaderStyleKey,
): CSSStyle {
  const style = new CSSStyle(isBold ? 'font-weight:bold;' : '')
    .merge(defaults._labelStyle)
    .merge(toStyle(defaults[key]))
    .merge(toStyle(headerOptions?.labelStyle))
    .merge(toStyle(defaults.labelStyle));
  const isPlain = key === 'labelStyle' || key === '_drillableLabelStyle';
  return colorOnNode && isPlain ? style.merge(new CSSStyle(`color: ${colorOnNode}`)) : style;
}
