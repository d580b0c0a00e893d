/*
 * Checks the geometry of tasks as plain data: boxes, radii, path strings and label places. Task
 * records first pass through the real layout manager, and the resulting layout object then goes to
 * `getTaskParts`, so those cases depend on both steps. Outlines and label places are tested by
 * direct calls with made-up boxes and widths.
 */
import { describe, expect, it } from 'vitest';
import type { GanttTaskRecord, TaskLabelPlace, TaskLabelPosition } from '../ganttOptions.ts';
import { GanttDataLayoutManager } from '../layout/dataLayoutManager.ts';
import { chooseLabelPlace } from './labelPlaces.ts';
import { getOutline } from './taskOutlines.ts';
import { getTaskParts, type PartRules } from './taskParts.ts';

/**
 * Both the layout and the part rules receive these defaults, so that heights and outlines are
 * derived from the same options.
 */
const taskDefaults = { type: 'auto', height: 24, baseline: { height: 6 } } as const;
/** One pixel per millisecond. */
const rules: PartRules = {
  // Must also accept a `to` before `from`: a baseline from 80 to 150 under a bar that starts at
  // 100 gets x = 80 - 100 = -20 and w = 70.
  getLength: (from, to) => to - from,
  taskDefaults,
  defaultRadius: '4px',
  hasBrackets: false,
  isRTL: false,
};

function getParts(task: GanttTaskRecord, otherRules: Partial<PartRules> = {}) {
  const layout = new GanttDataLayoutManager();
  layout.calcLayout({ rows: [{ id: 1, tasks: [task] }], taskDefaults });
  const [taskObj] = layout.getRowObjs()[0]?.taskObjs ?? [];
  // Without a layout object the result is empty, so a case fails at its expectation instead of
  // throwing here.
  return taskObj ? getTaskParts(taskObj, { ...rules, ...otherRules }) : [];
}

describe('the parts of a task', () => {
  // Parts are listed in painting order, with only the properties that matter to the case. A
  // progress of 0.25 on a bar of 100 gives w = 25, which touches only the start, hence "4px 0 0
  // 4px".
  it.each<[string, GanttTaskRecord, readonly object[]]>([
    [
      'a milestone has no progress',
      { start: 100, progress: { value: 0.5 } },
      [{ name: 'main', outline: 'diamond', w: 0, h: 24 }],
    ],
    ['a bar reaches from start to end', { start: 100, end: 200 }, [{ name: 'main', outline: 'bar', x: 0, w: 100 }]],
    ['a short bar is wide enough to be visible', { start: 100, end: 100.1 }, [{ name: 'main', w: 2 }]],
    [
      'progress covers its share, and is only rounded where the bar is',
      { start: 100, end: 200, progress: { value: 0.25 } },
      [{ name: 'backdrop' }, { name: 'main' }, { name: 'progress', w: 25, radius: '4px 0 0 4px' }],
    ],
    [
      'progress is clipped if the corners of the bar differ',
      { start: 100, end: 200, borderRadius: '12px 0', progress: { value: 0.25 } },
      [{ name: 'backdrop' }, { name: 'main' }, { name: 'progress', radius: '0', isClipped: true }],
    ],
    [
      'a baseline can start before the bar',
      { start: 100, end: 200, baseline: { start: 80, end: 150 } },
      [
        { name: 'baseline', x: -20, w: 70, h: 6 },
        { name: 'main', h: 16 },
      ],
    ],
    [
      'the baseline of a milestone is a diamond at its start',
      { type: 'milestone', start: 100, baseline: { start: 80, end: 150 } },
      [
        { name: 'baseline', outline: 'diamond', x: -20, w: 0 },
        { name: 'main', outline: 'diamond' },
      ],
    ],
  ])('%s', (_, task, parts) => {
    const actualParts = getParts(task);
    expect(actualParts).toHaveLength(parts.length);
    expect(actualParts).toMatchObject(parts);
  });

  it('are rounded on the other side if time runs to the left', () => {
    const parts = getParts({ start: 100, end: 200, progress: { value: 0.25 } }, { isRTL: true });
    // Progress is painted last here. Radii run clockwise from the top left, so a start on the
    // right rounds the second and third.
    expect(parts.at(-1)?.radius).toBe('0 4px 4px 0');
  });
});

// A bracket needs more than twice its leg thickness of 5, so a width of 10 falls back to a filled
// rectangle.
it.each([
  ['diamond', { x: 10, y: 0, w: 0, h: 8 }, 'M10,0L14,4L10,8L6,4Z'],
  ['bar', { x: 10, y: 0, w: 20, h: 8 }, 'M10,0h20v8h-20Z'],
  ['bracket', { x: 0, y: 0, w: 30, h: 12 }, 'M0,12V0H30V12H25V5H5V12Z'],
  ['bracket', { x: 0, y: 0, w: 10, h: 12 }, 'M0,0h10v12h-10Z'],
] as const)('draws a %s', (outline, box, path) => {
  expect(getOutline(outline, box, '0').replaceAll('-0,', '0,')).toBe(path);
});

describe('a label', () => {
  // Places left out yield undefined, as for a task without progress.
  const availableWidths: Partial<Record<TaskLabelPlace, number>> = { end: 30, innerCenter: 60, start: 60 };
  // At width 90 nothing fits. `innerCenter` and `start` tie at 60, and the earlier one wins
  // because only a larger room replaces it.
  const defaultPositions = ['end', 'innerCenter', 'start', 'max'] as const;
  it.each<[string, TaskLabelPosition | readonly TaskLabelPosition[], boolean, number, string | undefined]>([
    ['uses the first position with enough room', defaultPositions, false, 20, 'end'],
    ['skips positions without enough room', defaultPositions, false, 50, 'innerCenter'],
    ['uses the roomiest position if none has enough room', defaultPositions, false, 90, 'innerCenter'],
    ['uses the last position without "max"', ['innerCenter', 'end'], false, 90, 'end'],
    ['is next to a milestone, never inside', ['innerCenter'], true, 20, 'end'],
    ['can be switched off', 'none', false, 20, undefined],
    ['is omitted if the task has no such position', ['progress'], false, 20, undefined],
    ['is omitted if "max" is the only position', ['max'], false, 20, undefined],
  ])('%s', (_, preference, isMilestone, width, place) => {
    expect(chooseLabelPlace(preference, isMilestone, width, (each) => availableWidths[each])?.place).toBe(place);
  });
});
