import { TextUtils } from '../../plx/text/textUtils.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { NBoxIcon, NBoxNodeOptions } from '../nboxOptions.ts';
import type { NBoxView } from './view.ts';

/** Height of a node, and widths of its sections. All nodes are as large as the first one. */
export interface NodeLayout {
  readonly height: number;
  readonly indicator: number;
  readonly icon: number;
  /** Width that the icon needs, even if it has to be clipped. */
  readonly requiredIconWidth: number;
  readonly label: number;
  readonly columns: number;
}

/**
 * Minimum width of a label without and with an icon, in pixels. If there is less space, the nodes have no labels, so
 * that more of them fit.
 */
const [MIN_LABEL_WIDTH, MIN_LABEL_WIDTH_WITH_ICON] = [24, 48];

export const getNodeWidth = ({ indicator, icon, label }: Pick<NodeLayout, 'indicator' | 'icon' | 'label'>): number =>
  indicator + icon + label;

export function getIcon(view: NBoxView, { icon }: NBoxNodeOptions): NBoxIcon | undefined {
  return icon ? { ...view.getStyles().nodeDefaults?.iconDefaults, ...icon } : undefined;
}

/** Returns the padding on each side of an icon in a square of this size. */
export function getIconPadding(icon: NBoxIcon, size: number): number {
  const { source, initials, sourcePaddingRatio = 0, shapePaddingRatio = 0 } = icon;
  return size * (source || initials ? sourcePaddingRatio : shapePaddingRatio);
}

/** Returns the minimum space for an icon in a node of at least this height. */
function measureIcon(icon: NBoxIcon, hasLabel: boolean, height: number): { readonly w: number; readonly h: number } {
  const { preferredSize, preferredSizeTouch, preferredSizeNoLabel } = icon;
  const minimumSize = hasLabel
    ? Agent.isTouchDevice()
      ? preferredSizeTouch
      : preferredSize
    : Number.parseInt(String(preferredSizeNoLabel), 10);
  const size = Math.max(height, minimumSize || 0);
  const padding = getIconPadding(icon, size);
  return {
    w: icon.width === undefined ? size : icon.width + 2 * padding,
    h: (icon.height ?? size - 2 * padding) + 2 * padding,
  };
}

/** Returns the width of the section that shows the node's color if there are no labels, or no space for them. */
function getSwatchSize(view: NBoxView, node: NBoxNodeOptions | undefined, indicator: number): number {
  const { color, label, indicatorIcon, indicatorColor, icon } = node ?? {};
  const { nodeSwatchSize } = view.getLayout();
  // The color is also visible around an icon that isn't an image.
  const isColorVisible = (indicatorIcon && !indicatorColor) || (icon && !icon.source);
  if (isColorVisible || (!color && (indicator || icon))) return 0;
  return label ? nodeSwatchSize : indicator || nodeSwatchSize;
}

/**
 * Calculates the layout for an area of this width. If there is no space for labels, only the color of the nodes is
 * shown.
 */
export function calculateNodeLayout(view: NBoxView, nodes: readonly NBoxNodeOptions[], width: number): NodeLayout {
  const layout = view.getLayout();
  const { labelTruncation } = view.getOptions();
  const { nodeDefaults } = view.getStyles();
  const context = view.getCtx();
  const [firstNode] = view.model.nodes;
  const { indicatorIcon, indicatorColor, label, secondaryLabel } = firstNode ?? {};
  const icon = firstNode && getIcon(view, firstNode);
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
  const swatchWidth = getSwatchSize(view, firstNode, indicator);
  const gaps = layout.nodeStartLabelGap + layout.nodeEndLabelGap;
  const longestLabelWidth =
    labelTruncation === 'ifRequired'
      ? Math.max(...nodes.map((node) => TextUtils.getTextStringWidth(context, node.label, nodeDefaults?.labelStyle)), 0)
      : 0;
  const preferredWidth = label ? Math.max(layout.maximumLabelWidth, longestLabelWidth) + gaps : swatchWidth;
  const availableWidth = Math.max(0, width - indicator - iconSize);
  const labelWidth = Math.min(preferredWidth, availableWidth);
  const labelSection =
    label && labelWidth - gaps < (icon ? MIN_LABEL_WIDTH_WITH_ICON : MIN_LABEL_WIDTH)
      ? Math.min(swatchWidth, availableWidth)
      : labelWidth;
  const sections = {
    indicator: Math.min(indicator, width),
    icon: Math.max(0, Math.min(iconSize, width - indicator)),
    label: labelSection,
  };
  const { gridGap: gap } = layout;
  const columns = width > 0 ? Math.floor((width + gap) / (getNodeWidth(sections) + gap)) : 0;
  return { height, ...sections, requiredIconWidth: iconSize, columns };
}
