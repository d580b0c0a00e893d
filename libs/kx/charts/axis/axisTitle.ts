import { CacheKey } from '../../plx/component/baseComponentCache.ts';
import { Matrix } from '../../plx/geom/matrix.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import type { Axis } from './axis.ts';
import { AxisDefaults } from './axisDefaults.ts';
import type { AxisInfo } from './axisInfo.ts';
import { AxisObjPeer } from './axisObjPeer.ts';
import { createText } from './axisTexts.ts';
import { allowsWrapping, measureIn, toStyle, wrap } from './tickLabels.ts';

/** Maximum share of the length and depth of an axis that its title can take. */
const PREFERRED_TITLE_PROPORTION = 0.8;
const MAX_TITLE_LINE_WRAP = 3;

const lineCount = new CacheKey<number>();

const isPolar = (axis: Axis) => ['radial', 'tangential'].includes(axis.getOptions().position ?? '');

/**
 * Returns the number of lines of the title. It's cached, so that the title is drawn with as many lines as were
 * measured.
 */
function getLineCount(axis: Axis, length: number, depth: number): number {
  const cache = axis.getOptionsCache();
  const cachedCount = cache.getFromCache(lineCount);
  if (cachedCount !== undefined) return cachedCount;
  const { title = '', titleStyle } = axis.getOptions();
  const [style, measure] = [toStyle(titleStyle), measureIn(axis.getCtx())];
  const linesThatFit = Math.floor((depth * PREFERRED_TITLE_PROPORTION) / measure.getLineHeight(style));
  const maxLines = allowsWrapping(style) ? Math.max(1, Math.min(MAX_TITLE_LINE_WRAP, linesThatFit)) : 1;
  const count =
    wrap(title, { maxLength: length * PREFERRED_TITLE_PROPORTION, maxLines, style }, measure)?.length ?? maxLines;
  cache.putToCache(lineCount, count);
  return count;
}

/** Returns the depth of the title, including the gap between it and the labels. */
export function getTitleDepth(axis: Axis, length: number, depth: number): number {
  const options = axis.getOptions();
  if (!options.title || isPolar(axis)) return 0;
  const lineHeight = TextUtils.getTextStringHeight(axis.getCtx(), toStyle(options.titleStyle));
  return getLineCount(axis, length, depth) * lineHeight + AxisDefaults.getGapSize(axis.getCtx(), options, 'titleGap');
}

/** Centers the title along the data area of the axis, and takes its space from the bounds. */
export function renderTitle(axis: Axis, info: AxisInfo, bounds: Rectangle): void {
  const { title, titleStyle, position, isRTL } = axis.getOptions();
  if (!title || isPolar(axis)) return;
  const context = axis.getCtx();
  const isFlat = info.isHorizontal();
  const [length, depth] = isFlat ? [bounds.w, bounds.h] : [bounds.h, bounds.w];
  const lines = getLineCount(axis, length, depth);
  const text = createText(context, title, toStyle(titleStyle), lines);
  if (!TextUtils.fitText(text, length, depth, axis)) return;
  text.alignCenter();
  const height = text.getDimensions().h;
  const usedDepth = Math.min(depth, height + AxisDefaults.getGapSize(context, axis.getOptions(), 'titleGap'));
  if (isFlat) {
    const middle = (info.StartCoord + info.EndCoord) / 2;
    text.alignTop();
    text.setX(middle).setY(position === 'top' ? bounds.y : bounds.y + bounds.h - height);
    if (position === 'top') bounds.y += usedDepth;
    bounds.h -= usedDepth;
  } else {
    text.alignMiddle();
    text.setY(0);
    const x = position === 'right' ? bounds.x + bounds.w - height / 2 : bounds.x + height / 2;
    const rotation = new Matrix().rotate(isRTL ? Math.PI / 2 : (3 * Math.PI) / 2);
    text.setMatrix(rotation.translate(x, bounds.y + bounds.h / 2));
    if (position !== 'right') bounds.x += usedDepth;
    bounds.w -= usedDepth;
  }
  const peer = new AxisObjPeer(axis, text, undefined, { type: 'title', id: text.getTextString() });
  axis.getEventManager()?.associate(text, peer);
}
