/*
 * Draws the reference objects of a gantt and its time cursor: areas as rectangles, the others as
 * vertical lines over the height of the databody. Each shape gets its style and class from
 * `addShape`. The functions that draw a whole layer empty their container first, so they can run
 * again after any change. `renderAreas` only adds shapes, so its callers have to remove the old
 * ones.
 */
import type { Container } from '../../../plx/scene/container.ts';
import { Line } from '../../../plx/shapes/line.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { Shape } from '../../../plx/shapes/shape.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import type { TimeReferenceObject } from '../../timeOptions.ts';
import { toTime } from '../../times.ts';
import type { Gantt } from '../gantt.ts';
import { getStyleClass, type StyleKey } from '../styleClasses.ts';

/** Vertical section, in the coordinates of the container. */
interface Band {
  readonly y: number;
  readonly height: number;
}

function addShape(
  container: Container,
  shape: Shape,
  key: StyleKey,
  { svgStyle, svgClassName }: TimeReferenceObject,
): void {
  // The style can be a CSS string or an object, but the shape is given an object.
  shape.setStyle(typeof svgStyle === 'string' ? CSSStyle.cssStringToObject(svgStyle) : svgStyle);
  // Filtering avoids a stray space or the word "undefined" if the object has no class of its own.
  shape.setClassName([getStyleClass(key), svgClassName].filter(Boolean).join(' '));
  shape.setPixelHinting(true);
  container.addChild(shape);
}

/** Returns the drawn areas. Objects without a start or an end are skipped. */
export function renderAreas(
  gantt: Gantt,
  container: Container,
  objects: readonly TimeReferenceObject[],
  { y, height }: Band,
  key: StyleKey,
): readonly Rect[] {
  return objects.flatMap((object) => {
    const [start, end] = [toTime(object.start), toTime(object.end)];
    // Compares with undefined because 0 is a valid time.
    if (start === undefined || end === undefined) return [];
    // The end can lie to the left of the start, for example if the two times are swapped. Sorting
    // the positions keeps the width from being negative: 300 and 120 give an area at 120 with a
    // width of 180.
    const ends = [gantt.getX(start), gantt.getX(end)];
    const x = Math.min(...ends);
    const area = new Rect(gantt.getCtx(), x, y, Math.max(...ends) - x, height);
    addShape(container, area, key, object);
    return [area];
  });
}

const getDatabodyBand = (gantt: Gantt): Band => ({ y: gantt.getDatabodyStart(), height: gantt.getDatabodyHeight() });

/** Draws the areas that cover all rows. */
export function renderReferenceAreas(gantt: Gantt, container: Container): void {
  container.removeChildren();
  const areas = (gantt.getOptions().referenceObjects ?? []).filter(({ type }) => type === 'area');
  renderAreas(gantt, container, areas, getDatabodyBand(gantt), 'referenceArea');
}

function renderLine(
  gantt: Gantt,
  container: Container,
  time: number,
  key: StyleKey,
  object: TimeReferenceObject,
): void {
  const { y, height } = getDatabodyBand(gantt);
  const x = gantt.getX(time);
  const line = new Line(gantt.getCtx(), x, y, x, y + height);
  // Keeps the line from taking mouse events from what lies below it.
  line.setMouseEnabled(false);
  addShape(container, line, key, object);
}

/**
 * An undefined time just removes the cursor.
 */
export function renderTimeCursor(gantt: Gantt, container: Container, time: number | undefined): void {
  container.removeChildren();
  if (time !== undefined) renderLine(gantt, container, time, 'timeCursor', {});
}

export function renderReferenceLines(gantt: Gantt, container: Container): void {
  container.removeChildren();
  for (const object of gantt.getOptions().referenceObjects ?? []) {
    const time = toTime(object.value);
    // Objects without a type count as lines, whereas areas need an explicit type. A line without a
    // valid `value` is skipped.
    if ((object.type ?? 'line') !== 'line' || time === undefined) continue;
    renderLine(gantt, container, time, 'referenceLine', object);
  }
}
