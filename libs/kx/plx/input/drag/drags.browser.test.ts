/*
 * Checks marquee selection, panning and zooming, and mouse drags on nodes against a real drawing
 * in the browser. Before each test, a fresh container is added to the stage, shifted 50 to the
 * right. The handlers take points on the stage but report plot coordinates, so most expected x
 * values are 50 less than the input. The handler tests call the drag steps directly, while the
 * mouse test dispatches DOM events and compares the order of the recorded callbacks.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import * as toolkit from '../../../ids/kxplx-toolkit.ts';
import { useDrawing } from '../../../testing/drawing.testing.ts';

const { Agent, MarqueeHandler, PanZoomHandler, Point, Rect, Rectangle, SolidFill, Stroke, SvgDocumentUtils } = toolkit;

const drawing = useDrawing();
let plot: toolkit.Container;

beforeEach(() => {
  Agent.setTouchDevice(false);
  plot = new toolkit.Container(drawing.context);
  plot.setTranslate(50, 0);
  drawing.context.getStage().addChild(plot);
});

const bounds = new Rectangle(0, 0, 200, 100);
/**
 * In plot coordinates, so the pane covers stage x from 0 to 300. It reaches beyond the bounds to
 * the left, where the axis strip lies, and below.
 */
const pane = new Rectangle(-50, 0, 300, 200);

describe('a marquee', () => {
  const create = () =>
    new MarqueeHandler(plot, bounds, pane, {
      fill: new SolidFill('var(--accent)', 0.2),
      stroke: new Stroke('var(--accent)'),
      verticalAxisBounds: new Rectangle(-50, 0, 50, 100),
    });

  it('stays within its bounds, and covers the items until it ends', () => {
    const marquee = create();
    expect(marquee.processDragStart(new Point(150, 60), false)).toMatchObject({
      subtype: 'start',
      x: 100,
      y: 60,
      w: 0,
    });
    const area = { x: 100, y: 20, w: 100, h: 40, ctrlKey: false };
    // Stage x 600 is 550 in the plot and is cut to the right edge at 200, so w is 200 - 100.
    // Dragging upwards from 60 to 20 makes the smaller value y, and h stays positive.
    expect(marquee.processDragMove(new Point(600, 20), false)).toMatchObject({ subtype: 'move', ...area });
    const inner = drawing.host.querySelector('.kx-plx-marquee-inner-area');
    // The inner area is inset by 1 on each side: 100 + 1, 20 + 1, 100 - 2, 40 - 2.
    expect(['x', 'y', 'width', 'height'].map((name) => inner?.getAttribute(name))).toEqual(['101', '21', '98', '38']);
    expect(SvgDocumentUtils.elementFromPoint(60, 10)).toBe(marquee.getGlassPane());
    expect(marquee.processDragEnd(undefined, false)).toMatchObject({ subtype: 'end', ...area });
    expect(plot.getNumChildren()).toBe(0);
  });

  it('spans the width if it begins in the strip of the vertical axis', () => {
    const marquee = create();
    // Stage x 20 is -30 in the plot, inside the strip from -50 to 0.
    marquee.processDragStart(new Point(20, 10), true);
    const event = marquee.processDragMove(new Point(120, 50), true);
    expect(event).toEqual({
      type: 'plxMarquee',
      subtype: 'move',
      x: undefined,
      w: undefined,
      y: 10,
      h: 40,
      ctrlKey: true,
    });
    expect(drawing.host.querySelector('.kx-plx-marquee')?.getAttribute('width')).toBe('200');
    expect([marquee.cancelMarquee(), marquee.cancelMarquee()]).toEqual([true, false]);
  });

  it('begins only inside its bounds, and has no end event without a move', () => {
    const marquee = create();
    // y 160 lies inside the pane, which ends at 200, but below the bounds, which end at 100.
    expect(marquee.processDragStart(new Point(150, 160), false)).toBeUndefined();
    marquee.processDragStart(new Point(150, 60), false);
    expect(marquee.processDragEnd(undefined, false)).toBeUndefined();
  });
});

it('reports the last step and the total distance of a pan, and follows the reading direction for keys', () => {
  const handler = new PanZoomHandler(plot, bounds, pane, 0.1);
  expect(handler.processDragStart(new Point(10, 10))).toBeUndefined();
  expect(handler.processDragStart(new Point(100, 10))).toMatchObject({ subtype: 'panStart', dxMinTotal: 0 });
  handler.processDragMove(new Point(110, 10));
  const event = handler.processDragMove(new Point(130, 20));
  // The last step is 130 - 110 = 20, and the total is 130 - 100 = 30. Both are negative because
  // the visible range moves against the pointer.
  expect(event).toMatchObject({ subtype: 'panMove', dxMin: -20, dyMax: -10, dxMaxTotal: -30, dyMinTotal: -10 });
  expect([handler.getCursor(), handler.processDragEnd()?.subtype, handler.getCursor()]).toEqual([
    'grabbing',
    'panEnd',
    'grab',
  ]);
  drawing.context.setReadingDirection('rtl');
  // A quarter of the width of 200 is 50, negative because the direction is right to left.
  expect(handler.panBy(0.25, 0)).toMatchObject({ dxMin: -50, dxMax: -50 });
  // Zooming by 2 keeps the middle half: 50 comes off each side of 200, and 25 off each side of
  // 100.
  expect(handler.zoomBy(2)).toMatchObject({ dxMin: 50, dxMax: -50, dyMin: 25, dyMax: -25 });
});

describe('a drag by mouse', () => {
  const fire = (target: EventTarget, type: string, detail = 1) =>
    target.dispatchEvent(new MouseEvent(type, { detail, bubbles: true, cancelable: true }));

  it('continues outside its node, and suppresses only its own click', () => {
    vi.useFakeTimers();
    const node = new Rect(drawing.context, 0, 0, 50, 50);
    plot.addChild(node);
    const events: string[] = [];
    const record = (type: string) => () => void events.push(type);
    const onClick = record('click');
    drawing.host.addEventListener('click', onClick);
    const removeListeners = SvgDocumentUtils.addDragListeners(node, {
      // `push` returns the new length, so this callback returns true.
      start: () => events.push('start') > 0,
      move: record('move'),
      end: record('end'),
    });
    // Comes before any press, so it must not be recorded.
    fire(document.body, 'mousemove');
    fire(node.getElem(), 'mousedown');
    expect(document.body.style.userSelect).toBe('none');
    // The last move follows the release and must not be recorded either.
    for (const type of ['mousemove', 'mouseup', 'mousemove']) fire(document.body, type);
    fire(node.getElem(), 'click');
    expect(events).toEqual(['start', 'move', 'end']);
    expect(document.body.style.userSelect).toBe('');
    fire(node.getElem(), 'click');
    expect(events.splice(0)).toEqual(['start', 'move', 'end', 'click']);

    for (const type of ['mousedown', 'mousemove', 'mouseup']) fire(node.getElem(), type);
    // Browsers give clicks that don't come from a pointer, such as those by keyboard, a detail of
    // 0. Such a click gets through even right after a drag.
    fire(node.getElem(), 'click', 0);
    fire(node.getElem(), 'pointerdown');
    fire(node.getElem(), 'click');
    expect(events.splice(0)).toEqual(['start', 'move', 'end', 'click', 'click']);

    for (const type of ['mousedown', 'mousemove', 'mouseup']) fire(node.getElem(), type);
    // Once this time has passed without a click, the next click counts as a new one.
    vi.advanceTimersByTime(50);
    fire(node.getElem(), 'click');
    fire(node.getElem(), 'mousedown');
    // Removed in the middle of a drag, so the release below records no end.
    removeListeners();
    fire(document.body, 'mouseup');
    expect(events.slice(3)).toEqual(['click', 'start']);
    vi.useRealTimers();
  });
});
