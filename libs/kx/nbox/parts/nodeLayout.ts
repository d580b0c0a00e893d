import { TextUtils } from '../../plx/text/textUtils.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { NBoxNodeOptions } from '../nboxOptions.ts';
import type { NBoxView } from './view.ts';

/** All nodes are as large as the first one. */
export interface NodeLayout {
  readonly height: number;
  readonly indicator: number;
  readonly icon: number;
  readonly label: number;
  readonly columns: number;
}

const [ICON_SIZE, ICON_SIZE_BY_TOUCH] = [32, 40];
/** Labels that are cut to less say nothing. Beside an icon they must say more than that does, or it is better to see more people. */
const [LEAST_LABEL, LEAST_LABEL_BY_ICON] = [24, 48];

export const getNodeWidth = ({ indicator, icon, label }: NodeLayout): number => indicator + icon + label;

/** For a room of this width. Where labels find none, the colour of the nodes is all that is shown. */
export function calculateNodeLayout(view: NBoxView, nodes: readonly NBoxNodeOptions[], width: number): NodeLayout {
  const layout = view.getLayout();
  const { labelTruncation } = view.getOptions();
  const { nodeDefaults } = view.getStyles();
  const context = view.getCtx();
  const [first] = view.model.nodes;
  const { indicatorIcon, indicatorColor, label, secondaryLabel, icon } = first ?? {};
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
  const iconSize = icon ? Math.max(height, icon.height ?? (Agent.isTouchDevice() ? ICON_SIZE_BY_TOUCH : ICON_SIZE)) : 0;
  height = Math.max(height, iconSize, layout.nodeSwatchSize);
  const swatch = indicator || iconSize ? 0 : layout.nodeSwatchSize;
  const gaps = layout.nodeStartLabelGap + layout.nodeEndLabelGap;
  const widest =
    labelTruncation === 'ifRequired'
      ? Math.max(...nodes.map((node) => TextUtils.getTextStringWidth(context, node.label, nodeDefaults?.labelStyle)), 0)
      : 0;
  const wanted = label ? Math.max(layout.maximumLabelWidth, widest) + gaps : swatch;
  const room = Math.max(0, width - indicator - iconSize);
  const given = Math.min(wanted, room);
  const section = label && given - gaps < (icon ? LEAST_LABEL_BY_ICON : LEAST_LABEL) ? swatch : given;
  const pitch = indicator + iconSize + section + layout.gridGap;
  const columns = Math.max(0, Math.floor((width + layout.gridGap) / pitch));
  return { height, indicator: Math.min(indicator, width), icon: Math.min(iconSize, width), label: section, columns };
}
