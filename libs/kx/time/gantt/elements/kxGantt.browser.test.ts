/*
 * Tests the gantt element in a browser page, from its data providers to the drawn SVG. The tests
 * share a range of two weeks and small data sets, show an element through `page`, and then read
 * its texts, positions, events or written-back options. User actions are simulated with click
 * events on the gantt's own buttons. Because child rows load asynchronously, tests that expand
 * rows wait for the page to settle before they read the result.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import { Config } from 'kxs/kxconfig';
import { computeTableColumnHeaderHeight } from 'kxs/kxganttutils';
import { KeySetImpl } from 'kxs/kxkeyset';
import { expect, it, onTestFinished, vi } from 'vitest';
import { useTestPage } from '../../../testing/page.testing.ts';
import 'kxs/kxgantt';

const page = useTestPage();

/**
 * Months count from 0, so `day(2)` is midnight on 2 March 2026 in local time.
 */
const day = (date: number) => new Date(2026, 2, date).getTime();
const axes = { majorAxis: { scale: 'weeks' }, minorAxis: { scale: 'days' } };
const baseOptions = { start: day(1), end: day(15), ...axes, rowAxis: { rendered: 'on' } } as const;

/**
 * Returns a list because a row takes several tasks. The id doubles as the label, so a test can
 * find the task by its text.
 */
const createTasks = (id: string) => [{ taskId: id, label: id, start: day(2), end: day(4) }];
const textsIn = (root: Element) => [...root.querySelectorAll('text')].map((text) => text.textContent);
/**
 * The second call starts and ends at the same time, which makes it a milestone.
 */
const visits = [
  { id: 1, customer: 'Aldermoor', calls: [{ key: 'a', about: 'Survey', from: day(2), to: day(4) }] },
  { id: 2, customer: 'Brook', calls: [{ key: 'b', about: 'Signed', from: day(5), to: day(5) }] },
];

it('draws rows and their tasks from templates', async () => {
  const view = `<kx-gantt start="[[start]]" end="[[end]]" minor-axis.scale="days" row-axis.rendered="on" row-data="[[visits]]">
    <template slot="rowMappingTemplate" data-kx-as="row">
      <kx-gantt-row label="[[row.data.customer]]" tasks="[[row.data.calls]]"></kx-gantt-row>
    </template>
    <template slot="taskMappingTemplate" data-kx-as="task">
      <kx-gantt-task task-id="[[task.data.key]]" label="[[task.data.about + ' at ' + task.rowData.customer]]"
        start="[[task.data.from]]" end="[[task.data.to]]"></kx-gantt-task>
    </template>
  </kx-gantt>`;
  // The key identifies the visit, not the call, which is why the template sets `task-id` itself.
  const provider = new ArrayDataProvider(visits, { keyAttributes: 'id' });
  await page.bind(view, { visits: provider, start: day(1), end: day(15) });
  const texts = textsIn(page.host);
  expect(texts).toEqual(expect.arrayContaining(['Aldermoor', 'Brook', 'Survey at Aldermoor', 'Signed at Brook']));
  // Only the call at Brook has no duration.
  expect(page.host.querySelectorAll('.kx-gantt-task-milestone')).toHaveLength(1);
});

it('shows dates, weeks and direction of the new language when the language changes', async () => {
  const options = { ...baseOptions, taskData: new ArrayDataProvider(createTasks('a'), { keyAttributes: 'taskId' }) };
  const gantt = await page.show('<kx-gantt></kx-gantt>', options);
  // Positions are read along with the texts, so that a layout that wasn't mirrored is noticed too.
  // Rounding hides differences of a fraction of a pixel.
  const readLabels = () =>
    [...page.host.querySelectorAll('text')].map((text) => [
      text.textContent,
      Math.round(text.getBoundingClientRect().x),
    ]);
  const englishLabels = readLabels();
  const { documentElement: root } = document;
  // Registered before the language changes, so that later tests get English and the default
  // direction back even if an expectation fails.
  onTestFinished(async () => {
    root.removeAttribute('dir');
    await new Promise<void>((resolve) => Config.setLocale('en', resolve));
  });
  await new Promise<void>((resolve) =>
    Config.setLocale('ar-EG', () => {
      root.dir = 'rtl';
      resolve();
    }),
  );
  await page.settle();
  const labels = readLabels();
  // Removed first, so that the second reading contains only the labels of the new gantt.
  gantt.remove();
  await page.show('<kx-gantt></kx-gantt>', options);
  // A gantt created after the change serves as the reference: the one that lived through it must
  // look the same.
  expect(labels).toEqual(readLabels());
  // Without this, the test would also pass if the change had no effect on either gantt.
  expect(labels).not.toEqual(englishLabels);
});

it('groups plain tasks into rows, and finds each task by its position', async () => {
  // `a` and `c` share a row although `b` stands between them, so `c` is task 1 of row 0.
  const tasks = [
    { id: 'a', rowId: 'north', label: 'Aldermoor', start: day(2), end: day(3) },
    { id: 'b', rowId: 'south', label: 'Brightwater', start: day(2), end: day(3) },
    { id: 'c', rowId: 'north', label: 'Castellan', start: day(5), end: day(6) },
  ];
  const gantt = await page.show('<kx-gantt></kx-gantt>', {
    ...baseOptions,
    taskData: new ArrayDataProvider(tasks, { keyAttributes: 'id' }),
  });
  const node = gantt.getNodeBySubId({ subId: 'kx-gantt-taskbar', rowIndex: 0, index: 1 });
  expect(node?.parentNode?.textContent).toBe('Castellan');
  // Checks the way back from the node to its locator. A missing node fails here as well, since
  // null doesn't equal the locator.
  expect(node && gantt.getSubIdByNode(node)).toEqual({ subId: 'kx-gantt-taskbar', rowIndex: 0, index: 1 });
});

interface Phase {
  readonly id: string;
  readonly label: string;
  readonly tasks: ReturnType<typeof createTasks>;
  readonly children?: readonly Phase[];
}

const tree: readonly Phase[] = [
  {
    id: 'phase',
    label: 'Phase',
    tasks: createTasks('sum'),
    children: [{ id: 'step', label: 'Step', tasks: createTasks('work') }],
  },
];

/**
 * The same button expands and collapses, so each call toggles the row. If there is no button,
 * nothing happens, and the expectations that follow fail.
 */
const expandFirstRow = (gantt: Element) =>
  gantt.querySelector('.kx-plx-button-borderless')?.dispatchEvent(new MouseEvent('click', { bubbles: true }));

it('fetches child rows when a row is expanded, and collapses it again', async () => {
  const gantt = await page.show('<kx-gantt></kx-gantt>', {
    ...baseOptions,
    rowData: new ArrayTreeDataProvider(tree, { keyAttributes: 'id' }),
  });
  const events: string[] = [];
  for (const type of ['kxExpand', 'kxCollapse']) gantt.addEventListener(type, () => events.push(type));
  expect(textsIn(gantt)).not.toContain('Step');
  expandFirstRow(gantt);
  await page.settle();
  expect(textsIn(gantt)).toContain('Step');
  // The set contains the key of the row from the provider, not the id of its task `sum`.
  expect(gantt.expanded?.has('phase')).toBe(true);
  expandFirstRow(gantt);
  await page.settle();
  expect(textsIn(gantt)).not.toContain('Step');
  expect(events).toEqual(['kxExpand', 'kxCollapse']);
});

interface Work {
  readonly id: number;
  readonly rowId: string;
  readonly label: string;
  readonly start: number;
  readonly end: number;
  readonly children?: readonly Work[];
}

it('expands the rows of a task tree, whatever their `rowId`', async () => {
  const times = { start: day(2), end: day(4) };
  const work: Work = { ...times, id: 1, rowId: 'row of the work', label: 'Work' };
  // A key can be 0.
  const sum: Work = { ...times, id: 0, rowId: 'row of the sum', label: 'Sum', children: [work] };
  const gantt = await page.show('<kx-gantt></kx-gantt>', {
    ...baseOptions,
    taskData: new ArrayTreeDataProvider([sum], { keyAttributes: 'id' }),
    expanded: new KeySetImpl(),
  });
  // The third click expands a row whose children were loaded before.
  for (const isOpen of [true, false, true]) {
    expandFirstRow(gantt);
    await page.settle();
    // Compares the drawn rows and the key set together, so that they can't drift apart unnoticed.
    expect([textsIn(gantt).includes('Work'), gantt.expanded?.has(0)]).toEqual([isOpen, isOpen]);
  }
});

it('expands several rows at the same time, and ignores a second click on the same row', async () => {
  const phases = ['one', 'two'].map(
    (id): Phase => ({
      id,
      label: id,
      tasks: createTasks(id),
      children: [{ id: `${id}/step`, label: `Step of ${id}`, tasks: createTasks(`${id}/work`) }],
    }),
  );
  const rowData = new ArrayTreeDataProvider(phases, { keyAttributes: 'id' });
  const gantt = await page.show('<kx-gantt></kx-gantt>', { ...baseOptions, rowData, expanded: new KeySetImpl() });
  const expandListener = vi.fn();
  gantt.addEventListener('kxExpand', expandListener);
  const [one, two] = gantt.querySelectorAll('.kx-plx-button-borderless');
  // The clicks are dispatched without a pause, so the second click on `one` arrives before its
  // children are loaded. Its own loading then finds the row already expanded.
  for (const button of [one, one, two]) button?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await vi.waitFor(() => expect(expandListener).toHaveBeenCalledTimes(2));
  await page.settle();
  expect(textsIn(gantt)).toEqual(expect.arrayContaining(['Step of one', 'Step of two']));
  // Counted again after settling, to catch a third event that comes late.
  expect(expandListener).toHaveBeenCalledTimes(2);
});

it('leaves a row collapsed if its children fail to load, and becomes ready again', async () => {
  const provider = new ArrayTreeDataProvider(tree, { keyAttributes: 'id' });
  const gantt = await page.show('<kx-gantt></kx-gantt>', {
    ...baseOptions,
    rowData: provider,
    expanded: new KeySetImpl(),
  });
  // Keeps the expected error out of the output, and records that it was logged.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Throws at once instead of returning a rejected promise, so the gantt has to cope with an
  // exception during the call.
  vi.spyOn(provider, 'getChildDataProvider').mockImplementation(() => {
    throw new Error('Offline');
  });
  expandFirstRow(gantt);
  expect(await page.settle()).toBe(true);
  expect(gantt.expanded?.has('phase')).toBe(false);
  expect(log).toHaveBeenCalled();
  vi.restoreAllMocks();
});

it('aligns its first row with that of a table next to it', async () => {
  const rows = ['a', 'b', 'c'].map((id) => ({ id, label: id, tasks: createTasks(id) }));
  const rowData = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  // Two heights show that the computed header follows the height of the axis.
  for (const height of [20, 60]) {
    const options = { ...axes, minorAxis: { scale: 'days', height } };
    const gantt = await page.show('<kx-gantt></kx-gantt>', { ...baseOptions, ...options, rowData });
    const { top } = gantt.getBoundingClientRect();
    // Measured from the top of the gantt, so its position in the page doesn't matter.
    const tops = [...gantt.querySelectorAll('.kx-gantt-row')].map((row) => row.getBoundingClientRect().top - top);
    const header = computeTableColumnHeaderHeight(undefined, gantt, options);
    // Several elements can report the same top, so each value is kept once, in document order.
    const unique = [...new Set(tops)];
    // A row is 44 px high: 24 px for the bar, and 10 px above and below it.
    expect(unique).toEqual([header, header + 44, header + 88]);
  }
});

it('writes back the viewport and the scales while the user zooms in to hours', async () => {
  const gantt = await page.show('<kx-gantt></kx-gantt>', {
    ...baseOptions,
    minorAxis: { scale: 'days', zoomOrder: ['days', 'hours'] },
    majorAxis: { scale: 'weeks', zoomOrder: ['weeks', 'days'] },
    rowData: new ArrayDataProvider(
      visits.map(({ id }) => ({ id, label: '', tasks: createTasks(`${id}`) })),
      { keyAttributes: 'id' },
    ),
  });
  const [zoomIn] = gantt.querySelectorAll('.kx-plx-button-outlined');
  for (let click = 0; click < 10; click++) zoomIn?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect(gantt.minorAxis?.scale).toBe('hours');
  expect(gantt.majorAxis?.scale).toBe('days');
  // The whole range spans 14 days, so a viewport of less than seven shows that zooming was written
  // back.
  expect(Date.parse(String(gantt.viewportEnd)) - Date.parse(String(gantt.viewportStart))).toBeLessThan(day(8) - day(1));
});
