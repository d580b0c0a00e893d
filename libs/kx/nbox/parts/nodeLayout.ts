import { TextUtils } from '../../plx/text/textUtils.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { NBoxIcon, NBoxNodeOptions } from '../nboxOptions.ts';
import type { NBoxView } from './view.ts';

/** All nodes are as large as the first one. */
export interface NodeLayout {
  readonly height: number;
  readonly indicator: number;
  readonly icon: number;
  /** What the icons need, where they have to be cut off. */
  readonly wholeIcon: number;
  readonly label: number;
  readonly columns: number;
}

/** Labels that are cut to less say nothing. Beside an icon they must say more than that does, or it is better to see more people. */
const [LEAST_LABEL, LEAST_LABEL_BY_ICON] = [24, 48];

export const getNodeWidth = ({ indicator, icon, label }: Pick<NodeLayout, 'indicator' | 'icon' | 'label'>): number =>
  indicator + icon + label;

export function getIcon(view: NBoxView, { icon }: NBoxNodeOptions): NBoxIcon | undefined {
  return icon ? { ...view.getStyles().nodeDefaults?.iconDefaults, ...icon } : undefined;
}

/** What stays free on each side of an icon in a square of this size. */
export function getIconPadding(icon: NBoxIcon, size: number): number {
  const { source, initials, sourcePaddingRatio = 0, shapePaddingRatio = 0 } = icon;
  return size * (source || initials ? sourcePaddingRatio : shapePaddingRatio);
}

/** The least room for an icon that stands in a node of at least that height. */
function measureIcon(icon: NBoxIcon, hasLabel: boolean, height: number): { readonly w: number; readonly h: number } {
  const { preferredSize, preferredSizeTouch, preferredSizeNoLabel } = icon;
  const wanted = hasLabel
    ? Agent.isTouchDevice()
      ? preferredSizeTouch
      : preferredSize
    : Number.parseInt(String(preferredSizeNoLabel), 10);
  const size = Math.max(height, wanted || 0);
  const padding = getIconPadding(icon, size);
  return {
    w: icon.width === undefined ? size : icon.width + 2 * padding,
    h: (icon.height ?? size - 2 * padding) + 2 * padding,
  };
}

/** Of what is left to show the colour of a node by, where it has no names or they find no room. */
function getSwatchSize(view: NBoxView, node: NBoxNodeOptions | undefined, indicator: number): number {
  const { color, label, indicatorIcon, indicatorColor, icon } = node ?? {};
  const { nodeSwatchSize } = view.getLayout();
  // The colour can also be seen around what is no picture.
  const isSeen = (indicatorIcon && !indicatorColor) || (icon && !icon.source);
  if (isSeen || (!color && (indicator || icon))) return 0;
  return label ? nodeSwatchSize : indicator || nodeSwatchSize;
}

/** For a room of this width. Where labels find none, the colour of the nodes is all that is shown. */
export function calculateNodeLayout(view: NBoxView, nodes: readonly NBoxNodeOptions[], width: number): NodeLayout {
  const layout = view.getLayout();
  const { labelTruncation } = view.getOptions();
  const { nodeDefaults } = view.getStyles();
  const context = view.getCtx();
  const [first] = view.model.nodes;
  const { indicatorIcon, indicatorColor, label, secondaryLabel } = first ?? {};
  const icon = first && getIcon(view, first);
  const iconDefaults = nodeDefaults?.indicatorIconDefaults;
  const lineHeight = TextUtils.getTextStringHeight(context, nodeDefaults?.labelStyle);
  let [height, indicator] = [0, 0];
  if (indicatorIcon) {
    indicator = (indicatorIcon.width ?? iconDefaults?.width ?? 0) + 2 * layout.nodeIndicatorGap;
    height = (indicatorIcon.height ?? iconDefaults?.height ?? 0) + 2 * layout.nodeIndicatorGap;
  } else if (indicatorColor) indicator = layout.nodeSwatchSize;
  if (label) height = Math.max(height, lineHeight + 2 * layout.nodeSingleLabelGap);
  if (label && secondaryLabel) {
    const secondHeight = TextUtils.getTextStringHeight(context, nodeDefaults?.secondaryLabelStyle);
    height = Math.max(height, lineHeight + secondHeight + 2 * layout.nodeDualLabelGap + layout.nodeInterLabelGap);
  }
  const { w: iconSize, h: iconHeight } = icon ? measureIcon(icon, !!label, height) : { w: 0, h: 0 };
  height = Math.max(height, iconHeight, layout.nodeSwatchSize);
  const swatch = getSwatchSize(view, first, indicator);
  const gaps = layout.nodeStartLabelGap + layout.nodeEndLabelGap;
  const widest =
    labelTruncation === 'ifRequired'
      ? Math.max(...nodes.map((node) => TextUtils.getTextStringWidth(context, node.label, nodeDefaults?.labelStyle)), 0)
      : 0;
  const wanted = label ? Math.max(layout.maximumLabelWidth, widest) + gaps : swatch;
  const room = Math.max(0, width - indicator - iconSize);
  const given = Math.min(wanted, room);
  const section = label && given - gaps < (icon ? LEAST_LABEL_BY_ICON : LEAST_LABEL) ? Math.min(swatch, room) : given;
  const sections = {
    indicator: Math.min(indicator, width),
    icon: Math.max(0, Math.min(iconSize, width - indicator)),
    label: section,
  };
  const { gridGap: gap } = layout;
  const columns = width > 0 ? Math.floor((width + gap) / (getNodeWidth(sections) + gap)) : 0;
  return { height, ...sections, wholeIcon: iconSize, columns };
}
