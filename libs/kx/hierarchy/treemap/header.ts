import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { toStyle } from '../treeNode.ts';
import type { HeaderDefaults, HeaderOptions, HeaderStyleKey } from './treemapOptions.ts';

interface HeaderState {
  readonly defaults: HeaderDefaults;
  readonly own: HeaderOptions | undefined;
  readonly isBold: boolean;
  /** Where the title bar has the node's colour, one that can be read on it. */
  readonly colorOnNode: string | undefined;
}

/** Of the label in a title bar. What the application sets stands over what the state of the node asks for. */
export function getHeaderLabelStyle(
  { defaults, own, isBold, colorOnNode }: HeaderState,
  key: HeaderStyleKey,
): CSSStyle {
  const style = new CSSStyle(isBold ? 'font-weight:bold;' : '')
    .merge(defaults._labelStyle)
    .merge(toStyle(defaults[key]))
    .merge(toStyle(own?.labelStyle))
    .merge(toStyle(defaults.labelStyle));
  const isPlain = key === 'labelStyle' || key === '_drillableLabelStyle';
  return colorOnNode && isPlain ? style.merge(new CSSStyle(`color: ${colorOnNode}`)) : style;
}
