/*
 * Builds a badge from an optional indicator section and a section with the count, side by side.
 * The constructor does all the work: it measures the text, derives the size of the badge from it
 * and then adds backgrounds, marker and count, so that later shapes lie on top of earlier ones.
 * The drawer reads the finished width and height to decide whether the badge fits and where it
 * goes. In right-to-left layouts the two sections swap sides.
 */
import { formatWhole } from '../../charts/axis/valueFormatter.ts';
import { PathUtils } from '../../plx/geom/pathUtils.ts';
import { Container } from '../../plx/scene/container.ts';
import { SolidFill } from '../../plx/scene/solidFill.ts';
import { Path } from '../../plx/shapes/path.ts';
import { Agent } from '../../plx/util/agent.ts';
import type { NBoxGroup } from '../model/groups.ts';
import { getLookOf } from './categoryNode.ts';
import { createMarker } from './marker.ts';
import { createText, getContrastTo, type NBoxView } from './view.ts';

/** Number of nodes in a group, in the group's colors. */
export class CountBadge extends Container {
  readonly width: number;
  readonly height: number;

  constructor(view: NBoxView, group: NBoxGroup) {
    super(view.getCtx());
    const context = view.getCtx();
    const {
      drawerCountHorizontalGap: gap,
      drawerCountVerticalGap,
      nodeIndicatorGap,
      nodeSwatchSize,
    } = view.getLayout();
    const { countLabelStyle, countBorderRadius: radius = 0 } = view.getStyles().drawerDefaults ?? {};
    const { color, indicatorColor, icon } = getLookOf(view, group);
    // Created first because its size determines that of the badge, but added last so that the
    // backgrounds don't cover it.
    const count = createText(context, formatWhole(group.members.length), countLabelStyle, 'center');
    const { w, h } = count.getDimensions();
    // Scales the icon to the swatch height and keeps its proportions: an icon of 20 by 10 with a
    // swatch of 12 becomes 24 wide. A missing or zero height gives a scale of 1 instead of a
    // division by zero.
    const scale = icon?.height ? nodeSwatchSize / icon.height : 1;
    const iconWidth = (icon?.width ?? nodeSwatchSize) * scale;
    // An icon needs a gap on both sides, so a width of 24 with gaps of 4 takes 32. A color without
    // an icon takes one swatch, and with neither the section vanishes.
    const indicatorWidth = icon ? iconWidth + 2 * nodeIndicatorGap : indicatorColor ? nodeSwatchSize : 0;
    const countWidth = w + 2 * gap;
    this.width = indicatorWidth + countWidth;
    this.height = h + 2 * drawerCountVerticalGap;
    const isRightToLeft = Agent.isRightToLeft(context);
    const start = isRightToLeft ? countWidth : 0;
    this.#addBackground(color, 0, this.width, [radius, radius, radius, radius]);
    if (indicatorColor) {
      // Rounds just the outer corners of the indicator section, so that its border with the count
      // stays straight.
      const corners = isRightToLeft ? ([0, radius, radius, 0] as const) : ([radius, 0, 0, radius] as const);
      this.#addBackground(indicatorColor, start, indicatorWidth, corners);
    }
    if (icon) {
      const background = indicatorColor ?? color;
      const box = { x: start + indicatorWidth / 2, y: this.height / 2, w: iconWidth, h: nodeSwatchSize };
      this.addChild(createMarker(context, box, icon, getContrastTo(view, background), background));
    }
    count.setFill(new SolidFill(getContrastTo(view, color)));
    count.setX((isRightToLeft ? 0 : indicatorWidth) + countWidth / 2).setY(this.height / 2);
    this.addChild(count);
  }

  /**
   * Uses this.height, so the size has to be set before the first call.
   */
  #addBackground(color: string, x: number, width: number, corners: readonly [number, number, number, number]): void {
    const backgroundShape = new Path(this.getCtx(), PathUtils.roundedRectangle(x, 0, width, this.height, ...corners));
    backgroundShape.setFill(new SolidFill(color));
    this.addChild(backgroundShape);
  }
}
