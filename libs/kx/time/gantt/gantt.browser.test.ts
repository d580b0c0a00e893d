/*
 * Renders a real chart into a drawing of 400 by 300 pixels and checks the resulting DOM, the
 * reported events and the chart's own state. `beforeEach` creates the chart and empties `events`,
 * which the chart's callback fills. Tests call `show` to render the shared rows with a few options
 * replaced, then simulate mouse, drag, touch or keyboard input, and read the outcome with helpers
 * such as `lastOf` and `boxOf`. Calling `show` again in a test stands for new data, while
 * `gantt.render(undefined, …)` only changes the size.
 */
import type {} from '@vitest/browser-playwright';
import { Gantt, type GanttOptions, type GanttRowRecord } from 'kxs/kxgantt-toolkit';
import { KeySetImpl } from 'kxs/kxkeyset';
import { Agent, type ComponentEvent } from 'kxs/kxplx-toolkit';
import { putFingerDown } from 'kxs/kxtestpage';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { useDrawing } from '../../testing/drawing.testing.ts';

const DAY = 86_400_000;
const [WIDTH, HEIGHT] = [400, 300];
/**
 * Local midnight of a day in March 2026. Numbers outside the month roll over: `day(-9)` is
 * February 19, and `day(40)` is April 9. The result depends on the time zone at the moment of the
 * call.
 */
const day = (date: number) => new Date(2026, 2, date).getTime();

const drawing = useDrawing(WIDTH, HEIGHT);
let gantt: Gantt;
const events: ComponentEvent[] = [];

beforeEach(() => {
  drawing.host.className = 'kx-gantt kx-plxbase';
  drawing.host.draggable = true;
  // Emptied in place, because the callbacks and helpers share this one array.
  events.length = 0;
  gantt = new Gantt(drawing.context, (event) => events.push(event));
  drawing.context.getStage().addChild(gantt);
  drawing.context.setKeyboardFocusArray([gantt]);
});

afterEach(() => gantt.destroy());

/**
 * Task b is the only one with a baseline, a day earlier than the task. Task c overlaps a in time
 * but only touches b, which matters for moving the focus up and down.
 */
const rows: readonly GanttRowRecord[] = [
  {
    id: 'one',
    label: 'One',
    tasks: [
      { id: 'a', label: 'A', start: day(2), end: day(4) },
      { id: 'b', label: 'B', start: day(5), end: day(7), baseline: { start: day(4), end: day(6) } },
    ],
  },
  { id: 'two', label: 'Two', tasks: [{ id: 'c', label: 'C', start: day(3), end: day(5) }] },
];

/** Ten days in 400 pixels. */
function show(extraOptions: GanttOptions = {}): void {
  // The extra options replace whole top-level entries without merging them: `minorAxis: {}` leaves
  // no scale at all.
  const defaultOptions: GanttOptions = {
    start: day(1),
    end: day(11),
    viewportStart: day(1),
    viewportEnd: day(11),
    minorAxis: { scale: 'days' },
    selectionMode: 'multiple',
    rows,
  };
  gantt.render({ ...defaultOptions, ...extraOptions }, WIDTH, HEIGHT);
}

/**
 * Searches from the end, so earlier events of the same type don't matter. Undefined if there was
 * none, which tests use to check that nothing was reported.
 */
const lastOf = (type: string) => events.findLast((event) => event.type === type);
const iso = (time: number) => new Date(time).toISOString();
/**
 * Throws if the task has no element, so that a test fails with the ID of the task instead of
 * comparing undefined numbers. The box is measured anew for each call.
 */
const boxOf = (id: string) => {
  const element = gantt.findTask(id)?.getMainElem();
  if (!element) throw new Error(`Task ${id} is not drawn`);
  return element.getBoundingClientRect();
};

describe('without anything to draw', () => {
  // The first three cases have options that can't give a time axis. The last one has a valid axis
  // but nothing to put on it, and so gets a different message.
  it.each<[string, GanttOptions, string]>([
    ['a range that ends when it starts', { end: day(1) }, 'The dates can’t be shown'],
    ['no start', { start: '' }, 'The dates can’t be shown'],
    ['no minor axis', { minorAxis: {} }, 'The dates can’t be shown'],
    ['no rows', { rows: [] }, 'Nothing to show'],
  ])('shows the reason: %s', (_, options, text) => {
    show(options);
    expect(drawing.host.textContent).toBe(text);
    // Goes from a drawn chart with row labels back to the message, which must not end up inside an
    // element that clips it. After that, valid options must bring the tasks back.
    show({ rowAxis: { rendered: 'on' } });
    show(options);
    expect(drawing.host.querySelector('.kx-gantt-no-data-message')?.closest('[clip-path]')).toBeNull();
    show();
    expect(drawing.host.textContent).not.toContain(text);
    expect(gantt.findTask('a')?.getNode()).toBeDefined();
  });
});

it.each([0, 60])('restores its default view after it was drawn %j pixels wide', (width) => {
  const month = { end: day(31), viewportStart: '', viewportEnd: '', zoomOrder: ['days', 'hours'] };
  // The content length is compared as well, because the start and end could be right while the
  // scale is still that of the narrow chart.
  const viewOf = () => [gantt.getViewportStartTime(), gantt.getViewportEndTime(), gantt.getContentLength()];
  show(month);
  const defaultView = viewOf();
  // Passing the options again counts as new data at the narrow width. The next call passes none,
  // so it only changes the size, and the default view must still come back.
  gantt.render(gantt.getOptions(), width, HEIGHT);
  gantt.render(undefined, WIDTH, HEIGHT);
  expect(viewOf()).toEqual(defaultView);
  expect(boxOf('a').width).toBeGreaterThan(10);
  // Times that the user has chosen are kept.
  gantt.panBy(100, 0);
  const [start] = viewOf();
  gantt.render(undefined, 2 * WIDTH, HEIGHT);
  // Makes sure that the pan had an effect. Otherwise, the last check would pass with an untouched
  // default view.
  expect(start).toBeGreaterThan(day(1));
  expect(viewOf()[0]).toBe(start);
});

it('fits its default view to a new size, even if new data arrived while the user was dragging', () => {
  const month = { end: day(31), viewportStart: '', viewportEnd: '' };
  const viewOf = () => [gantt.getViewportStartTime(), gantt.getViewportEndTime()];
  const sendMouseEvent = (type: string, clientX: number) => {
    // The events go to whatever is at this point, near the bottom edge and below both rows, so the
    // drag pans the chart instead of starting on a task.
    const place = { clientX, clientY: HEIGHT - 20, bubbles: true, cancelable: true };
    document.elementFromPoint(clientX, HEIGHT - 20)?.dispatchEvent(new MouseEvent(type, place));
  };
  show(month);
  gantt.render(undefined, WIDTH / 2, HEIGHT);
  // The default view at half the width, for comparison with the view after the interrupted drag.
  const narrowView = viewOf();
  gantt.render(undefined, WIDTH, HEIGHT);
  // The user drags toward times before the start, so the view doesn't move.
  sendMouseEvent('mousedown', 50);
  sendMouseEvent('mousemove', 80);
  sendMouseEvent('mousemove', 90);
  // New data arrives while the button is still down. As the drag hasn't moved the view, it must
  // not count as a view that the user has chosen.
  show(month);
  sendMouseEvent('mouseup', 90);
  gantt.render(undefined, WIDTH / 2, HEIGHT);
  expect(viewOf()).toEqual(narrowView);
});

it('draws a task without an end as a milestone, and a task with an end as a bar', () => {
  const showTask = (task: object) => {
    // `task` is spread last, so it can add an end. The progress is there in both cases, to show
    // that a milestone ignores it.
    show({ rows: [{ id: 'one', tasks: [{ id: 'a', start: day(4), progress: { value: 0.5 }, ...task }] }] });
    return [...drawing.host.querySelectorAll('path[class^="kx-gantt-task"]')].map((part) => part.getAttribute('class'));
  };
  expect(showTask({})).toEqual(['kx-gantt-task kx-gantt-task-milestone']);
  // The classes are in document order, so the progress is painted over the backdrop, and the
  // backdrop over the bar.
  expect(showTask({ end: day(6) })).toEqual([
    'kx-gantt-task kx-gantt-task-bar kx-gantt-task-unprogress',
    'kx-gantt-task-backdrop',
    'kx-gantt-task-progress',
  ]);
});

it('draws only tasks near the view, and others on request', () => {
  // 40,000 tasks of 12 hours, each ending a millisecond before the next one starts. Two days in
  // view hold four tasks of a row, so a few visible rows give some dozens of bars.
  const manyRows = Array.from({ length: 2000 }, (_, row) => ({
    id: row,
    tasks: Array.from({ length: 20 }, (_task, index) => ({
      id: `${row}.${index}`,
      start: day(1) + index * 12 * 3_600_000,
      end: day(1) + (index + 1) * 12 * 3_600_000 - 1,
    })),
  }));
  show({ rows: manyRows, viewportEnd: day(3) });
  const countDrawn = () => drawing.host.querySelectorAll('.kx-gantt-task-bar').length;
  expect(countDrawn()).toBeGreaterThan(10);
  expect(countDrawn()).toBeLessThan(100);

  const automation = gantt.getAutomation();
  // Row 1500 is far below the view. Asking for its element must draw that task without drawing the
  // rows between.
  const bar = automation.getDomElementForSubId('taskbar[1500][3]') ?? null;
  expect(automation.getSubIdForDomElement(bar)).toBe('taskbar[1500][3]');
  expect(bar?.isConnected).toBe(true);
  expect(countDrawn()).toBeLessThan(100);
  // The request didn't scroll: the first visible row is still row 0, and no position was reported.
  expect([gantt.getViewPort().minRowInd, lastOf('scrollPositionChange')]).toEqual([0, undefined]);
  // A task drawn on request stays only until the rows are drawn for a new position.
  gantt.panBy(0, 100);
  expect(bar?.isConnected).toBe(false);
  // An ID without a task index, one with a row that isn't a number, and one beyond the last row.
  expect(
    ['taskbar[1500]', 'taskbar[x][0]', 'taskbar[9999][0]'].map((id) => automation.getDomElementForSubId(id)),
  ).toEqual([undefined, undefined, undefined]);
});

it('reports the scroll position only when it changes', () => {
  // Takes the events out of the array, so each check sees only what happened since the one before.
  // The `ready` events of renderings are left out.
  const takeEvents = () => events.splice(0).filter(({ type }) => type !== 'ready');
  const manyRows = Array.from({ length: 20 }, (_, id) => ({ id, tasks: [{ id, start: day(2), end: day(9) }] }));
  show({ rows: manyRows, viewportStart: day(4), viewportEnd: day(6), scrollPosition: { rowIndex: 3 } });
  // Three rows of 44 pixels lie above row 3, which gives 132.
  expect(takeEvents()).toEqual([{ type: 'scrollPositionChange', y: 132, rowIndex: 3, offsetY: 0 }]);
  // Focusing a task that already fills the view doesn't scroll.
  gantt.findTask(3)?.showKeyboardFocusEffect();
  gantt.render(undefined, WIDTH, HEIGHT);
  // Dragging up by 10 pixels scrolls down by 10, from 132 to 142, which is still in row 3 and 10
  // pixels below its top.
  gantt.beginDragPan(100, 100);
  gantt.contDragPan(100, 90);
  gantt.endDragPan();
  expect(takeEvents()).toEqual([{ type: 'scrollPositionChange', y: 142, rowIndex: 3, offsetY: 10 }]);
  // This is already the position, so there's nothing to report.
  gantt.scroll({ y: 142 });
  expect(takeEvents()).toEqual([]);
  // Far beyond the 880 pixels of the 20 rows, but still a single change.
  gantt.scroll({ y: 10_000 });
  expect(takeEvents()).toHaveLength(1);
});

it('keeps the selection when a task is out of view, and when the data changes', () => {
  // The view ends on day 3 and b starts on day 5, so the selected task is out of view from the
  // start.
  show({ viewportEnd: day(3), selection: ['b'] });
  const selected = () => gantt.getSelectionHandler()?.getSelectedIds();
  // Both distances are much longer than the content, so the view goes to one end of the chart and
  // then to the other.
  gantt.panBy(10_000, 0);
  gantt.panBy(-10_000, 0);
  expect(selected()).toEqual(['b']);
  // The ID without a task stays in the selection too, and b must be found again although its row
  // has another index now.
  show({ selection: ['b', 'gone'], rows: [...rows].reverse() });
  expect(selected()).toEqual(['b', 'gone']);
  expect(gantt.findTask('b')?.isSelected()).toBe(true);
});

it('keeps a task drawn when it moves to the row above', () => {
  show();
  const [one, two] = rows;
  const moved = two?.tasks ?? [];
  // Task c goes to row one while row two becomes empty. Updating the row that c has left must not
  // remove the node that now belongs to the other row.
  show({
    rows: [
      { ...one, tasks: [...(one?.tasks ?? []), ...moved] },
      { ...two, tasks: [] },
    ],
  });
  expect(gantt.findTask('c')?.getNode()?.getElem().isConnected).toBe(true);
});

describe('a drag', () => {
  const dnd: GanttOptions['dnd'] = { move: { tasks: 'enabled' }, resize: { tasks: 'enabled' } };

  /** Sends the events of a drag from one position on the page to another. */
  async function drag(
    from: readonly [number, number],
    to: readonly [number, number],
    isDropped = true,
    beforeDrop?: (dataTransfer: DataTransfer) => void,
  ): Promise<void> {
    // All events share one DataTransfer, as in a real drag. They must come in this order: press,
    // start, over, then drop unless the drag is canceled, and the end in both cases.
    const dataTransfer = new DataTransfer();
    const eventInitAt = ([clientX, clientY]: readonly [number, number]) => ({
      clientX,
      clientY,
      bubbles: true,
      cancelable: true,
    });
    const target = document.elementFromPoint(...from) ?? drawing.host;
    target.dispatchEvent(new MouseEvent('mousedown', eventInitAt(from)));
    target.dispatchEvent(new DragEvent('dragstart', { dataTransfer, ...eventInitAt(from) }));
    // The drag may not exist yet right after `dragstart`, and a `dragover` sent too early would
    // have nothing to move.
    await vi.waitFor(() => expect(gantt.getEventManager().getDrag()).toBeDefined());
    drawing.host.dispatchEvent(new DragEvent('dragover', { dataTransfer, ...eventInitAt(to) }));
    // Runs between `dragover` and `drop`, so a test can change the data in the middle of a drag.
    beforeDrop?.(dataTransfer);
    if (isDropped) drawing.host.dispatchEvent(new DragEvent('drop', { dataTransfer, ...eventInitAt(to) }));
    drawing.host.dispatchEvent(new DragEvent('dragend', { dataTransfer, ...eventInitAt(to) }));
  }

  it('moves a task in time and to another row, with its baseline', async () => {
    show({ dnd });
    // Task b lasts two days, so its width serves as the distance. Moved left by that much, it
    // starts on day 3 instead of day 5.
    const { x, y, width } = boxOf('b');
    const twoDays = width;
    await drag([x + width / 2, y + 8], [x + width / 2 - twoDays, boxOf('c').y + 8]);
    expect(lastOf('move')).toMatchObject({
      taskContexts: [{ data: { id: 'b' } }],
      rowContext: { rowData: { id: 'two' } },
    });
    const move = lastOf('move');
    // Events have different types, so the `in` checks are needed before reading the times.
    const times = move && 'start' in move ? [move.start, move.end] : [];
    const [start = 0, end = 0] = times.map((time) => Date.parse(String(time)));
    // A pixel is more than half an hour.
    expect(Math.abs(start - day(3))).toBeLessThan(DAY / 10);
    // The position is rounded to pixels, but the duration must stay exact. The baseline keeps its
    // distance of one day as well.
    expect(end - start).toBe(2 * DAY);
    expect(move && 'baselineStart' in move && Date.parse(String(move.baselineStart))).toBe(start - DAY);
  });

  it('moves a milestone by its middle, and turns it into a bar by its corners', async () => {
    show({ dnd, rows: [{ id: 1, tasks: [{ id: 'a', start: day(4) }] }] });
    const { x, right, y, height } = boxOf('a');
    await drag([(x + right) / 2, y + height / 2], [(x + right) / 2 + 40, y + height / 2]);
    expect([lastOf('move'), lastOf('resize')]).toMatchObject([{ taskContexts: [{ data: { id: 'a' } }] }, undefined]);
    // The move was only reported. The options still have the milestone on day 4, so the box
    // measured before is still right, and the resize starts on day 4. The pointer takes hold 2
    // pixels inside the right corner.
    await drag([right - 2, y + height / 2], [right + 38, y + height / 2]);
    expect(lastOf('resize')).toMatchObject({ start: iso(day(4)), typeDetail: 'end' });
  });

  it('never ends a task before it starts', async () => {
    show({ dnd });
    const { x, right, y } = boxOf('b');
    // At 40 pixels a day, the pointer goes a day and a half before the start. The end stops at the
    // start, which leaves a duration of zero.
    await drag([right - 2, y + 8], [x - 60, y + 8]);
    expect(lastOf('resize')).toMatchObject({ start: iso(day(5)), end: iso(day(5)), typeDetail: 'end' });
  });

  it("restores everything when it's canceled", async () => {
    show({ dnd, viewportEnd: day(5) });
    const before = boxOf('a');
    // Four days fill the width here, and the pointer goes within 4 pixels of the right edge before
    // the drag ends without a drop.
    await drag([before.x + 20, before.y + 8], [WIDTH - 4, before.y + 8], false);
    expect(lastOf('move')).toBeUndefined();
    // The box is relative to the page, so this fails both if the task stays moved and if the view
    // stays scrolled. The task must also be visible again.
    expect(boxOf('a').x).toBeCloseTo(before.x, 1);
    expect(gantt.findTask('a')?.getNode()?.getVisible()).toBe(true);
  });

  // Row one holds the dragged task a. Without that row, the drag has nothing left to move, so no
  // move may be reported even though a `drop` event still follows.
  it.each([
    ['continues when new data arrives', rows, 1],
    ['ends when new data no longer contains the task', rows.slice(1), 0],
  ])('%s', async (_, newRows, moveCount) => {
    show({ dnd });
    const { x, y } = boxOf('a');
    await drag([x + 20, y + 8], [x + 60, y + 8], true, (dataTransfer) => {
      show({ dnd, rows: newRows });
      const at = { clientX: x + 60, clientY: y + 8, bubbles: true, cancelable: true };
      // `dispatchEvent` returns false if a listener called `preventDefault`, which is how a page
      // accepts a drag during `dragover`.
      const isAccepted = !drawing.host.dispatchEvent(new DragEvent('dragover', { dataTransfer, ...at }));
      expect(isAccepted).toBe(moveCount > 0);
    });
    expect(events.filter(({ type }) => type === 'move')).toHaveLength(moveCount);
    // One bar for each task of the new data, 3 or 1, so no copy made for the drag is left over.
    expect(drawing.host.querySelectorAll('.kx-gantt-task-bar')).toHaveLength(
      newRows.flatMap(({ tasks = [] }) => tasks).length,
    );
  });

  it('marks a row as accepting or rejecting a drag until the drag leaves', () => {
    show();
    const dataTransfer = new DataTransfer();
    // A drag that comes from elsewhere, with data of a type that only the second set of options
    // below accepts.
    dataTransfer.setData('text/x-customer', '1');
    const { x, y } = boxOf('c');
    const fire = (type: string) =>
      drawing.host.dispatchEvent(
        new DragEvent(type, { dataTransfer, clientX: x, clientY: y, bubbles: true, cancelable: true }),
      );
    const getDropClass = () => drawing.host.querySelector('[class$="-drop"]')?.getAttribute('class');
    // Without any drag options, the row isn't marked. With the right data type it's marked as
    // active. If only the chart's own tasks can be dragged, it's marked as invalid. The second
    // value of each pair is read after the drag has left.
    const dropClasses = [{}, { drop: { rows: { dataTypes: 'text/x-customer' } } }, dnd].map((options) => {
      show({ dnd: options });
      fire('dragenter');
      const dropClass = getDropClass();
      fire('dragleave');
      return [dropClass, getDropClass()];
    });
    expect(dropClasses).toEqual([
      [undefined, undefined],
      ['kx-gantt-row kx-active-drop', undefined],
      ['kx-gantt-row kx-invalid-drop', undefined],
    ]);
  });
});

it('continues a marquee when new data arrives, and reports the new viewport', () => {
  // The chart is 20 days long with 10 in view, so there's room to scroll when the pointer comes
  // near the right edge.
  const options = { dragMode: 'select', end: day(21) } as const;
  show(options);
  const { x, y, width } = boxOf('a');
  const sendMouseEvent = (type: string, clientX: number) => {
    const place = { clientX, clientY: y + 5, bubbles: true, cancelable: true };
    // Looks up the element for each event, because the node under the pointer can change during
    // the marquee.
    document.elementFromPoint(clientX, y + 5)?.dispatchEvent(new MouseEvent(type, place));
  };
  // Starts 10 pixels before task a, goes almost to the right edge, and returns to the middle of
  // the task, which is then the only one selected.
  sendMouseEvent('mousedown', x - 10);
  sendMouseEvent('mousemove', WIDTH - 15);
  sendMouseEvent('mousemove', x + width / 2);
  show(options);
  // The marquee ignores clicks for a moment.
  vi.useFakeTimers();
  // The fake clock must be in place before the button is released, because the timer that ends the
  // pause for clicks starts then.
  sendMouseEvent('mouseup', x + width / 2);
  vi.advanceTimersByTime(100);
  vi.useRealTimers();
  expect(lastOf('selection')).toMatchObject({ selection: ['a'] });
  expect(lastOf('viewportChange')).toBeDefined();
  const { x: left, y: top } = boxOf('a');
  // The topmost element at this point belongs to the task again, so nothing of the marquee still
  // covers it.
  expect(
    gantt
      .findTask('a')
      ?.getNode()
      ?.getElem()
      .contains(document.elementFromPoint(left + 5, top + 5)),
  ).toBe(true);
});

describe('keyboard', () => {
  const codes = { ArrowLeft: 37, ArrowUp: 38, ArrowRight: 39, ArrowDown: 40, Enter: 13, Escape: 27, m: 77, '>': 190 };
  // Sends the key straight to the keyboard input of the drawing, and returns the automation ID of
  // whatever has the focus afterwards. `init` comes last, so it can add modifier keys.
  const press = (key: keyof typeof codes, init: KeyboardEventInit = {}) => {
    const event = new KeyboardEvent('keydown', { key, keyCode: codes[key], bubbles: true, cancelable: true, ...init });
    drawing.context.getKeyboardInput().dispatch(event, false);
    return gantt.getAutomation().getSubIdForDomElement(gantt.getEventManager().getFocus()?.getTargetElem?.() ?? null);
  };

  it('moves the focus from task to task, along dependencies, and to row labels', () => {
    show({ rowAxis: { rendered: 'on' }, dependencies: [{ id: 1, predecessorTaskId: 'c', successorTaskId: 'a' }] });
    // The focus starts at the first task. Moving right goes on to the next row and stops at the
    // last task. Moving up from c reaches a, which overlaps it in time, rather than b.
    const path = [press('ArrowRight'), press('ArrowRight'), press('ArrowRight'), press('ArrowUp'), press('ArrowDown')];
    expect(path).toEqual(['taskbar[0][1]', 'taskbar[1][0]', 'taskbar[1][0]', 'taskbar[0][0]', 'taskbar[1][0]']);
    // The dependency leads from c to a, so moving right along it ends at a, in the row above.
    expect([press('>', { altKey: true }), press('ArrowRight')]).toEqual(['dependency[0]', 'taskbar[0][0]']);
    // From the first task to the label of its row, then down to the last label, where a further
    // press changes nothing.
    const labels = [press('ArrowLeft', { altKey: true }), press('ArrowDown'), press('ArrowDown')];
    expect([...labels, press('ArrowRight', { altKey: true })]).toEqual([
      'rowLabel[0]',
      'rowLabel[1]',
      'rowLabel[1]',
      'taskbar[1][0]',
    ]);
  });

  it('keeps the focus on a task that leaves the view and comes back', () => {
    show({ viewportEnd: day(3) });
    press('ArrowRight');
    // Right and then left again: the focus is back on task a, this time set by the keyboard.
    expect(press('ArrowLeft')).toBe('taskbar[0][0]');
    const getActive = () => document.getElementById(drawing.host.getAttribute('aria-activedescendant') ?? '');
    expect(getActive()).not.toBeNull();
    gantt.panBy(10_000, 0);
    // The element that the host refers to is gone while the task is out of view. Once the task is
    // drawn again, the reference must lead to its current element.
    expect(getActive()).toBeNull();
    gantt.panBy(-10_000, 0);
    expect(getActive()).toBe(gantt.findTask('a')?.getTargetElem());
  });

  it('skips tasks outside the time range of the chart', () => {
    // The chart runs from day 1 to day 11, so one of these tasks ends before it and the other one
    // starts after it.
    const [early, late] = [
      { id: 'early', start: day(-9), end: day(-7) },
      { id: 'late', start: day(20), end: day(21) },
    ];
    const tasks = [early, { id: 'a', start: day(2), end: day(3) }, late];
    show({
      rows: [
        { id: 1, tasks },
        { id: 2, tasks: [late] },
        { id: 3, tasks: [{ ...early, id: 'long', end: day(2) }] },
      ],
    });
    expect(gantt.getEventManager().getFocus()).toBe(gantt.findTask('a'));
    const path = [press('ArrowLeft'), press('ArrowRight'), press('ArrowRight'), press('ArrowUp')];
    // Task a is the only stop in its row, and the second row is skipped because it has none. The
    // task of the third row starts before the chart but ends on day 2, so it can be reached.
    expect(path).toEqual(['taskbar[0][1]', 'taskbar[2][0]', 'taskbar[2][0]', 'taskbar[0][1]']);
  });

  it('moves a task by whole days, even if one of them has only 23 hours', async () => {
    const setTimeZone = (timezoneId: string) => cdp().send('Emulation.setTimezoneOverride', { timezoneId });
    // Registered before the time zone changes, so the reset also happens if the test fails
    // halfway.
    onTestFinished(async () => {
      await setTimeZone('');
    });
    // The clocks go forward on March 29.
    await setTimeZone('Europe/Berlin');
    // `day` must be called after the change of the time zone to give midnights in Berlin.
    const tasks = [{ id: 'late', start: day(27), end: day(28) }];
    show({
      start: day(20),
      end: day(40),
      viewportStart: day(24),
      viewportEnd: day(34),
      rows: [{ id: 1, tasks }],
      dnd: { move: { tasks: 'enabled' } },
    });
    press('m', { ctrlKey: true });
    press('ArrowRight');
    press('ArrowRight');
    press('Enter');
    // Two steps move both ends by two calendar days. The task lasts 23 hours now instead of 24.
    expect(lastOf('move')).toMatchObject({ start: iso(day(29)), end: iso(day(30)) });
    // Proves that the time zone was in effect. With ordinary days of 24 hours, the check above
    // would show nothing special.
    expect(day(30) - day(29)).toBe(23 * 3_600_000);
  });

  it('continues moving a task from its new times when new data arrives', () => {
    const dnd = { move: { tasks: 'enabled' } } as const;
    show({ dnd });
    press('m', { ctrlKey: true });
    press('ArrowRight');
    const [one, ...others] = rows;
    // New data puts the task on day 6 while it's being moved by one day. The step is kept and
    // added to the new times, which gives day 7 to day 8.
    show({ dnd, rows: [{ ...one, tasks: [{ id: 'a', start: day(6), end: day(7) }] }, ...others] });
    press('Enter');
    expect(lastOf('move')).toMatchObject({ start: iso(day(7)), end: iso(day(8)) });
  });

  it('scrolls to a dragged task, and reports the viewport only when the task is dropped', () => {
    const drag = (lastKey: 'Enter' | 'Escape') => {
      show({ dnd: { move: { tasks: 'enabled' } }, viewportEnd: day(5) });
      // Drops the events of the rendering, so that only those of the drag are compared.
      events.length = 0;
      press('m', { ctrlKey: true });
      // Task a goes from days 2 to 4 to days 6 to 8, beyond the view that ends on day 5, so the
      // chart has to scroll.
      for (let step = 0; step < 4; step += 1) press('ArrowRight');
      expect(events).toEqual([]);
      expect(gantt.getViewportStartTime()).toBeGreaterThan(day(1));
      press(lastKey);
      return [events.map(({ type }) => type), gantt.getViewportStartTime() === day(1)];
    };
    // Canceling brings the view back to day 1 and reports nothing. Dropping keeps the scrolled
    // view, and reports it before the move.
    expect([drag('Escape'), drag('Enter')]).toEqual([
      [[], true],
      [['viewportChange', 'move'], false],
    ]);
  });

  it('moves a task to another row, and can cancel that', () => {
    show({ dnd: { move: { tasks: 'enabled' } } });
    press('m', { ctrlKey: true });
    press('ArrowRight');
    press('ArrowDown');
    press('Escape');
    expect(lastOf('move')).toBeUndefined();
    press('m', { ctrlKey: true });
    press('ArrowRight');
    press('ArrowDown');
    press('Enter');
    // One day after the start in the data. A step left over from the canceled move would give day
    // 4.
    expect(lastOf('move')).toMatchObject({
      start: iso(day(3)),
      end: iso(day(5)),
      rowContext: { rowData: { id: 'two' } },
    });
  });
});

it('describes a task to screen readers, but only announces its row after the row was expanded', () => {
  const tasks = [
    { id: 1, label: 'Signed', start: day(4), attribute: { rendered: 'on', shortDesc: 'Urgent' } },
  ] as const;
  // The same task each time, so the text differs only because the row was expanded.
  const showHierarchy = (expanded: KeySetImpl) =>
    show({ rows: [{ id: 'row', label: 'Plan', tasks, rows: [] }], expanded, selection: [1] });
  const getText = () => gantt.findTask(1)?.getTargetElem()?.getAttribute('aria-label');
  showHierarchy(new KeySetImpl());
  gantt.getEventManager().showFocus(true);
  expect(getText()).toMatch(/^Level 0, Milestone, Row: Plan; Task: Signed.*Note: Urgent.*Selected, Row Collapsed$/);
  showHierarchy(new KeySetImpl(['row']));
  // The task still has the focus, so only the change of its row is read out.
  expect(getText()).toBe('Level 0, Plan. Expanded');
  gantt.findTask(1)?.setSelected(false);
  // The short text is for the moment after the expansion. The next change brings back the full
  // description.
  expect(getText()).toMatch(/Not selected, Row Expanded$/);
});

// The first task lasts 719 hours but covers 30 local days. The second one takes 5 of 1440 minutes,
// which is about 0.0035 days. The third one covers 13 hours on a local clock, but its 12 real
// hours count.
it.each([
  ['thirty days, one of them with 23 hours', Date.UTC(2026, 2, 1, 8), Date.UTC(2026, 2, 31, 7), 0.996, '99.6%', '30'],
  ['five minutes', Date.UTC(2026, 2, 4), Date.UTC(2026, 2, 4, 0, 5), 0.004, '0.4%', '0.0035'],
  ['12 hours until the clocks change', Date.UTC(2026, 2, 8), Date.UTC(2026, 2, 8, 12), 1, '100%', '0.5'],
])('describes the exact progress and duration of a task: %s', (_, start, end, value, progress, duration) => {
  // The moment when the simulated offset changes from 480 to 420 minutes, which is 2:00 local
  // time.
  const summerTime = Date.UTC(2026, 2, 8, 10);
  // Must be a `function`, because an arrow function wouldn't get the date as `this`.
  vi.spyOn(Date.prototype, 'getTimezoneOffset').mockImplementation(function (this: Date) {
    return this.getTime() < summerTime ? 480 : 420;
  });
  onTestFinished(() => void vi.restoreAllMocks());
  show({ end: day(40), rows: [{ id: 'row', tasks: [{ id: 'a', start, end, progress: { value } }] }] });
  // The word boundary at the end keeps 0.5 from matching a longer number such as 0.54.
  expect(gantt.findTask('a')?.getAriaLabel()).toMatch(new RegExp(`: ${progress}.*Duration in days: ${duration}\\b`));
});

it("shows the tooltip of a task under a resting finger, even on a page that doesn't scroll", () => {
  // The fake clock comes first, so the timer for the resting finger belongs to it.
  vi.useFakeTimers();
  // Makes the page look like a top-level one, although the test runner loads it in a frame.
  const page = vi.spyOn(window, 'parent', 'get').mockReturnValue(window);
  for (const { style } of [document.documentElement, document.body]) style.overflow = 'hidden';
  Agent.setTouchDevice(true);
  onTestFinished(() => {
    Agent.setTouchDevice(undefined);
    for (const { style } of [document.documentElement, document.body]) style.overflow = '';
    page.mockRestore();
  });
  // The chart from `beforeEach` was created before the touch setting, so this test needs another
  // one.
  gantt = new Gantt(drawing.context, (event) => events.push(event));
  drawing.context.getStage().addChild(gantt);
  show();
  const finger = putFingerDown(gantt.findTask('a')?.getMainElem() ?? drawing.host);
  vi.advanceTimersByTime(300);
  vi.useRealTimers();
  expect(document.querySelector('.kx-plx-datatip')?.textContent).toContain('A');
  finger.lift();
});

it('passes the drawn color and heights of a task to tooltip renderers', () => {
  const renderer = vi.fn(() => 'Mine');
  show({ tooltip: { renderer } });
  expect(gantt.findTask('b')?.getDatatip()).toBe('Mine');
  // Renderers get the times as ISO strings. The bar is 16 pixels high and the baseline 6.
  const times = { start: iso(day(5)), end: iso(day(7)), height: 16 };
  const baseline = { start: iso(day(4)), end: iso(day(6)), height: 6 };
  const color = expect.stringMatching(/^(rgb|#)/);
  // The outer objects may have more properties than these, but the baseline must match exactly.
  expect(renderer).toHaveBeenCalledWith(
    expect.objectContaining({ data: expect.objectContaining({ ...times, baseline }), color }),
  );
});

it('paints the active task over its neighbors without moving its node', () => {
  const tasks = ['a', 'b', 'c'].map((id, at) => ({ id, start: day(2 + at), end: day(3 + at) }));
  show({ rows: [{ id: 1, tasks }], selection: ['a'] });
  const nodes = tasks.map(({ id }) => gantt.findTask(id)?.getTargetElem());
  const row = nodes[0]?.parentElement;
  // Gives the order of the task nodes as letters. Other children of the row aren't in `nodes`, so
  // they add nothing.
  const getOrder = () => [...(row?.children ?? [])].map((node) => 'abc'[nodes.indexOf(node)]).join('');
  // Later siblings are painted over earlier ones in SVG, so the selected task comes last.
  expect(getOrder()).toBe('bca');
  const observer = new MutationObserver(() => {});
  if (row) observer.observe(row, { childList: true });
  gantt.findTask('b')?.showHoverEffect();
  // The task under the pointer goes above the selected one, and the others keep their order.
  expect(getOrder()).toBe('cab');
  const moved = observer.takeRecords().flatMap(({ removedNodes }) => [...removedNodes]);
  observer.disconnect();
  // The order must change by moving a and c around b. Taking the hovered node itself out of the
  // document could disturb the pointer events on it.
  expect(moved).not.toContain(nodes[1]);
  gantt.findTask('b')?.hideHoverEffect();
  gantt.findTask('a')?.setSelected(false);
  expect(getOrder()).toBe('abc');
});

it('gives the style of a label precedence over style sheets', () => {
  const labelStyle = 'font-size: 20px; font-style: italic';
  const tasks = [{ id: 'a', label: 'Signed', labelStyle, start: day(4) }];
  show({ rows: [{ id: 1, label: 'One', labelStyle, tasks }], rowAxis: { rendered: 'on' } });
  for (const kind of ['task', 'row']) {
    const text = drawing.host.querySelector(`text.kx-gantt-${kind}-label`);
    // Style sheets win over SVG presentation attributes, so the computed values match only if the
    // label has real inline styles.
    expect(text && getComputedStyle(text)).toMatchObject({ fontSize: '20px', fontStyle: 'italic' });
  }
});

it('leaves room for the label of an earlier task that comes into view', () => {
  const tasks = [
    { id: 'early', label: 'A name of some length', start: day(2), end: day(3) },
    { id: 'late', label: 'Another of some length', labelPosition: 'start', start: day(6), end: day(7) },
    { id: 'last', start: day(9), end: day(10) },
  ] as const;
  const getTexts = () =>
    [...drawing.host.querySelectorAll('text.kx-gantt-task-label')].map((text) => text.getBoundingClientRect());
  show({ rows: [{ id: 1, tasks }], viewportStart: day(8), viewportEnd: day(11) });
  // Task early is far to the left of the view, so its label isn't there yet. The last task has no
  // label.
  expect(getTexts()).toHaveLength(1);
  gantt.panBy(-10_000, 0);
  const [early, late] = getTexts().sort((one, other) => one.x - other.x);
  // The label of late is placed before its bar, toward early. If a label is missing, the
  // comparison with NaN fails.
  expect(late?.x).toBeGreaterThanOrEqual(early?.right ?? Number.NaN);
});

it('has gridlines only at the ticks of its axes, however many intervals there are', () => {
  // The gridlines share one path, in which each line starts with an M.
  const countLines = () =>
    drawing.host.querySelector('.kx-gantt-minor-vertical-gridline')?.getAttribute('d')?.match(/M/g)?.length ?? 0;
  show();
  // Ten days have nine boundaries between them.
  expect(countLines()).toBe(9);
  show({ minorAxis: { scale: 'minutes' } });
  // The range has 14,400 minutes, far more than could be told apart in 400 pixels.
  expect(countLines()).toBeLessThan(50);
});

describe('animated new data', () => {
  const options: GanttOptions = {
    animationOnDataChange: 'auto',
    _resources: { animationDuration: 30 },
    rowAxis: { rendered: 'on' },
  };
  const countBars = () => drawing.host.querySelectorAll('.kx-gantt-task-bar').length;
  // Tests must empty `events` before the change they wait for, or the `ready` event of the first
  // rendering would end the wait at once.
  const waitForAnimation = () => vi.waitFor(() => expect(events.some(({ type }) => type === 'ready')).toBe(true));
  const [one, two] = rows;

  it('fades out deleted rows and tasks, and changes colors at the end', async () => {
    show(options);
    events.length = 0;
    const tasks = [{ id: 'a', svgClassName: 'urgent', start: day(6), end: day(8) }];
    show({ ...options, rows: [{ ...one, tasks }] });
    // Right after the change, the deleted tasks and row are still there to fade out, and the new
    // class isn't applied yet.
    expect([countBars(), drawing.host.querySelector('.urgent'), drawing.host.textContent?.includes('Two')]).toEqual([
      3,
      null,
      true,
    ]);
    await waitForAnimation();
    expect([countBars(), drawing.host.textContent?.includes('Two')]).toEqual([1, false]);
    expect(drawing.host.querySelector('.urgent')).toBe(gantt.findTask('a')?.getMainElem());
    // Day 6 is in the middle of the ten days, and the row labels push it further to the right.
    expect(boxOf('a').x).toBeGreaterThan(200);
  });

  it('is shown completely when another rendering interrupts the animation', () => {
    show(options);
    show({ ...options, rows: [{ ...two, tasks: [{ id: 'a', svgClassName: 'urgent', start: day(6) }] }] });
    // Interrupts the animation before it has run. The task moved to another row and became a
    // milestone, so no bars may remain, and the new class must be there at once.
    gantt.render(undefined, WIDTH, HEIGHT);
    expect([countBars(), drawing.host.querySelectorAll('.urgent').length]).toEqual([0, 1]);
  });

  it('changes colors even if nothing moves', () => {
    show(options);
    show({ ...options, taskDefaults: { svgClassName: 'urgent' } });
    // Checked without waiting, because there's no movement whose end could apply the class.
    expect(drawing.host.querySelectorAll('.urgent')).toHaveLength(3);
  });
});

it('passes the data of a row to its label renderer and description', () => {
  const shortDesc = vi.fn(() => 'Mine');
  const renderer = vi.fn(() => 'Drawn');
  const [row, work] = [{ name: 'Row' }, { name: 'Work' }];
  const record = { id: 1, label: 'One', shortDesc, _itemData: row };
  const tasks = [{ id: 'a', start: day(2), _itemData: work }];
  const rowData = { getChildDataProvider: () => null };
  show({ rows: [{ ...record, tasks }], rowData, rowAxis: { rendered: 'on', label: { renderer } } });
  // The two callbacks use the names differently. Here, `data` is the row record and `itemData` the
  // item behind it. For the label renderer, `data` is the item of the row, and `itemData` lists
  // the items of its tasks.
  expect(shortDesc).toHaveBeenCalledWith({ data: expect.objectContaining({ id: 1, label: 'One' }), itemData: row });
  expect(renderer).toHaveBeenCalledWith(
    expect.objectContaining({ data: row, itemData: [work], depth: 0, leaf: true, maxWidth: -1 }),
  );
});
