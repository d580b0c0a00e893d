/*
 * Turns reference objects into lines across the axis, each with a text beside it. The time of an
 * object determines where its line is, and the width of the text then determines the section that
 * is returned. Color passes from the styles of the line to the text, so the line has to be
 * finished first.
 */
import type { Container } from '../../plx/scene/container.ts';
import { Line } from '../../plx/shapes/line.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { OutputText } from '../../plx/text/outputText.ts';
import type { TimeAxisView } from '../timeOptions.ts';
import { toTime } from '../times.ts';
import type { Stretch } from './labelPlaces.ts';
import { getPosition, isMirrored } from './positions.ts';
import type { TimeAxis } from './timeAxis.ts';
import { DEFAULT_INTERVAL_PADDING } from './timeAxisStyles.ts';

/** Draws the lines that have a label. Returns the horizontal sections that their labels cover. */
export function renderReferenceObjects(
  axis: TimeAxis,
  content: Container,
  { referenceObjects, defaultStroke, defaultStyleClass }: NonNullable<TimeAxisView['_referenceObjects']>,
): readonly Stretch[] {
  const context = axis.getCtx();
  const { _resources, _labelAlignment } = axis.getOptions();
  const top = axis.getBorderWidth('top');
  return referenceObjects.flatMap(({ type, value, label, svgStyle, svgClassName }) => {
    const time = toTime(value);
    if (type === 'area' || time === undefined || !label) return [];
    const x = getPosition(axis, time);
    const line = new Line(context, x, top, x, top + axis.getContentSize());
    line.setStyle(typeof svgStyle === 'string' ? CSSStyle.cssStringToObject(svgStyle) : svgStyle);
    line.setClassName([defaultStyleClass, svgClassName].filter(Boolean).join(' '));
    if (defaultStroke) line.setStroke(defaultStroke);
    line.setPixelHinting(true);
    // Has to come before `getComputedStyle` reads the stroke, because styles are only resolved for
    // elements in the document.
    content.addChild(line);

    const text = new OutputText(context, label);
    text.setCSSStyle(axis.getLabelStyle());
    text.setClassName(_resources?.axisLabelClass);
    // Style sheets can set the color of the line, and its label uses the same one.
    const { stroke } = getComputedStyle(line.getElem());
    if (stroke !== 'none') text.setSolidFill(stroke);
    // Measured after the style and class are set, since the font determines the width.
    const { w } = text.getDimensions();
    // The label follows its line in the direction of time, so it's on the left if time runs from
    // right to left.
    const left = isMirrored(axis) ? x - DEFAULT_INTERVAL_PADDING - w : x + DEFAULT_INTERVAL_PADDING;
    text.setX(left);
    if (_labelAlignment?.horizontal === 'top') {
      text.setY(DEFAULT_INTERVAL_PADDING);
    } else {
      text.setY(top + axis.getContentSize() / 2);
      text.alignMiddle();
    }
    content.addChild(text);
    // `flatMap` removes the outer array, so that one pair per label remains. Skipped objects add
    // nothing.
    return [[left, left + w] as const];
  });
}
