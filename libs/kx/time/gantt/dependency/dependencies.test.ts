/*
 * Tests how dependencies between tasks are routed, how conflicts at their ends are detected, and
 * how chains are collected. Routing is tested on plain boxes. The other tests first run small data
 * sets through the layout manager, since conflicts and chains are read from the links between its
 * layout objects.
 */
import { describe, expect, it } from 'vitest';
import type { DependencyType } from '../ganttOptions.ts';
import { GanttDataLayoutManager } from '../layout/dataLayoutManager.ts';
import { getChains } from './dependencyChains.ts';
import { getConflict } from './dependencyEnds.ts';
import { getRoute, type RouteEnd } from './dependencyRoute.ts';

/**
 * Builds a bar of 40 by 20, so its middle is 10 below `y`. Side 1 is the right edge and -1 the
 * left: bar(100, 0, -1) is met at [100, 10].
 */
const bar = (x: number, y: number, side: -1 | 1, labelLength = 0): RouteEnd => ({
  box: { x, y, w: 40, h: 20 },
  side,
  labelLength: labelLength,
});

describe('a line between two tasks', () => {
  it.each<[string, RouteEnd, RouteEnd, readonly (readonly [number, number])[]]>([
    [
      'runs straight along a row',
      bar(0, 0, 1),
      bar(100, 0, -1),
      [
        [40, 10],
        [100, 10],
      ],
    ],
    [
      'starts after a label',
      bar(0, 0, 1, 30),
      bar(100, 0, -1),
      [
        [70, 10],
        [100, 10],
      ],
    ],
    [
      'runs between the rows to a later task',
      bar(0, 0, 1),
      bar(100, 44, -1),
      [
        [40, 10],
        [50, 10],
        [50, 39],
        [90, 39],
        [90, 54],
        [100, 54],
      ],
    ],
    [
      'comes down on a task that starts when the other ends',
      bar(0, 0, 1),
      bar(40, 44, -1),
      [
        [40, 10],
        [48, 10],
        [48, 44],
      ],
    ],
    [
      'comes up to a task that starts when the other ends',
      bar(0, 44, 1),
      bar(40, 0, -1),
      [
        [40, 54],
        [48, 54],
        [48, 20],
      ],
    ],
    [
      'leads back to a task that starts earlier',
      bar(100, 0, 1),
      bar(0, 44, -1),
      [
        [140, 10],
        [150, 10],
        [150, 39],
        [-10, 39],
        [-10, 54],
        [0, 54],
      ],
    ],
    [
      'goes around from end to end',
      bar(0, 0, 1),
      bar(60, 44, 1),
      [
        [40, 10],
        [110, 10],
        [110, 54],
        [100, 54],
      ],
    ],
    [
      'goes around from start to start',
      bar(20, 0, -1),
      bar(60, 44, -1),
      [
        [20, 10],
        [10, 10],
        [10, 54],
        [60, 54],
      ],
    ],
  ])('%s', (_, from, to, corners) => {
    // Corners are compared exactly and in order, from the first bar to the second. In the routes
    // between rows, the horizontal part at 39 runs 5 above the lower bar's top at 44.
    expect(getRoute(from, to)).toEqual(corners);
  });

  it('goes around whatever is between two tasks of the same row', () => {
    // The same kind of bars give just two corners when the line may run straight. With false as
    // the third argument, the route needs six.
    expect(getRoute(bar(0, 0, 1), bar(200, 0, -1), false)).toHaveLength(6);
  });
});

it('shifts a line if a line in the opposite direction meets the same side of the task', () => {
  const ends = [
    { ...bar(0, 0, 1), offsetFromMiddle: 5 },
    { ...bar(100, 44, -1), offsetFromMiddle: 5 },
  ] as const;
  // Skips the three corners in the middle. The offset of 5 moves the start down from 10 to 15, the
  // first turn in from 50 to 45, and the arrival up from 54 to 49.
  const [start, out, , , , end] = getRoute(...ends);
  expect([start, out, end]).toEqual([
    [40, 15],
    [45, 15],
    [100, 49],
  ]);
});

it.each<[DependencyType, readonly DependencyType[], readonly DependencyType[], string]>([
  ['finishStart', [], [], 'none'],
  ['finishStart', ['finishStart'], ['finishStart'], 'none'],
  ['finishStart', ['startFinish'], ['finishFinish'], 'predecessor'],
  ['startFinish', ['finishFinish'], ['finishStart'], 'successor'],
  ['startStart', ['finishFinish', 'startStart'], ['startFinish'], 'both'],
])(
  'a %s dependency with arriving %s and leaving %s dependencies has this conflict: %s',
  (type, arriving, leaving, conflict) => {
    // The tested link runs from 'one' to 'other'. Arriving links end at 'one' and leaving links
    // begin at 'other', so each list can cause a conflict at only one of the two tasks. For
    // example, a finishStart line leaves the end of 'one', where an arriving startFinish line
    // ends: 'predecessor'.
    const layout = new GanttDataLayoutManager();
    const link = (from: string, to: string) => (each: DependencyType, id: number) => ({
      id: `${from}${id}`,
      type: each,
      predecessorTaskId: from,
      successorTaskId: to,
    });
    layout.calcLayout({
      rows: [{ id: 1, tasks: ['before', 'one', 'other', 'after'].map((id, start) => ({ id, start })) }],
      dependencies: [
        link('one', 'other')(type, 0),
        ...arriving.map(link('before', 'one')),
        ...leaving.map(link('other', 'after')),
      ],
    });
    // Relies on the tested link coming first, as in the data above.
    const [dependencyObj] = layout.getDependencyObjs();
    expect(dependencyObj && getConflict(dependencyObj)).toBe(conflict);
  },
);

it('finds all direct and indirect predecessors and successors of a task, even in a cycle', () => {
  const layout = new GanttDataLayoutManager();
  // The links b to c and c to b form the cycle. The task 'other' has no links and must stay out of
  // the result.
  layout.calcLayout({
    rows: [{ id: 1, tasks: ['a', 'b', 'c', 'd', 'other'].map((id, start) => ({ id, start })) }],
    dependencies: ['ab', 'bc', 'cd', 'cb'].map(([from, to], id) => ({
      id,
      predecessorTaskId: from,
      successorTaskId: to,
    })),
  });
  const selected = layout.findTaskObj('b');
  const { tasks, dependencies } = getChains(selected ? [selected] : []);
  expect([...tasks].map(({ id }) => id).sort()).toEqual(['a', 'b', 'c', 'd']);
  // Links of the cycle are reached in both directions but counted once.
  expect(dependencies.size).toBe(4);
});
