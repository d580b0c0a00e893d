/*
 * Shows a page of Gantt charts, one section for each entry of `samples`. Most entries call
 * `createGantt` directly, which combines shared defaults with the properties of the sample and
 * connects `applyUserChanges`. That function answers move and resize events by calculating new
 * rows and giving the chart a new provider. Rows and tasks are never modified in place, so
 * projects passed to several charts stay independent of what the user does in one of them.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { ArrayTreeDataProvider } from 'kxs/kxarraytreedataprovider';
import 'kxs/kxgantt';
import { computeTableColumnHeaderHeight } from 'kxs/kxganttutils';
import { KeySetImpl } from 'kxs/kxkeyset';
import 'kxs/kxtable';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createProjects, type Project, type Projects, sharedRows, states } from './samples/projects.ts';
import './gantt.css';

type Gantt = HTMLElementTagNameMap['kx-gantt'];

/**
 * The copy turns the readonly rows into an array that the provider can take, and keeps it separate
 * from the caller's. Each row needs a unique `id`.
 */
const createProvider = <Row>(rows: readonly Row[]) => new ArrayDataProvider([...rows], { keyAttributes: 'id' });

/**
 * The two zoom orders belong together by position, with the major axis one step coarser: years
 * over months, months over weeks, weeks over days. Change both lists together.
 */
const axes = {
  majorAxis: { scale: 'months', zoomOrder: ['years', 'months', 'weeks'] },
  minorAxis: { scale: 'weeks', zoomOrder: ['months', 'weeks', 'days'] },
};

const fineAxes = {
  majorAxis: { scale: 'weeks', zoomOrder: ['months', 'weeks', 'days'] },
  minorAxis: { scale: 'days', zoomOrder: ['weeks', 'days', 'hours'] },
};

/**
 * `typeof null` is also "object", so null needs its own check. Event details are untyped here, and
 * this guard comes before their fields are read.
 */
const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null;

/** Updates the data when the user changes tasks, as an application would. */
function applyUserChanges(gantt: Gantt, rows: readonly Project[]): void {
  // Holds the result of the latest change, so that the next one builds on it and not on the
  // initial rows.
  let currentRows = rows;
  // Anything but an array gives no ids, and contexts without a data record are skipped. `change`
  // then finds no first task and leaves the chart as it is.
  const idsIn = (contexts: unknown) =>
    (Array.isArray(contexts) ? contexts : []).flatMap((context) =>
      isRecord(context) && isRecord(context.data) ? [context.data.id] : [],
    );
  const change = ({ detail }: Event & { readonly detail?: unknown }) => {
    if (!isRecord(detail)) return;
    const ids = idsIn(detail.taskContexts);
    const [start, end] = [Date.parse(String(detail.start)), Date.parse(String(detail.end))];
    const all = currentRows.flatMap(({ tasks }) => tasks);
    const firstTask = all.find(({ taskId }) => taskId === ids[0]);
    if (!firstTask) return;
    // The event's dates are compared with the first task, and the differences apply to all the
    // affected tasks. Moving it from days 3 to 5 to days 4 to 6 shifts both ends of each task by
    // one day. If only its end is dragged, the start shift is 0 and the tasks get longer or
    // shorter.
    const [startShift, endShift] = [start - firstTask.start, end - firstTask.end];
    // An event without a target row gives an empty record. Its `id` is undefined, and the tasks
    // then stay in their rows.
    const targetRow =
      isRecord(detail.rowContext) && isRecord(detail.rowContext.rowData) ? detail.rowContext.rowData : {};
    const moveTask = (task: typeof firstTask) => ({
      ...task,
      start: task.start + startShift,
      end: task.end + endShift,
    });
    currentRows = currentRows.map((row) => {
      // Only the first task can change rows. It is removed from each row but the target, while the
      // other tasks remain where they are.
      const ownTasks = row.tasks.filter(
        ({ taskId }) => taskId !== firstTask.taskId || targetRow.id === undefined || row.id === targetRow.id,
      );
      // The target row receives the task unless it already has it, which avoids a duplicate when a
      // task moves within its row. It arrives with its old dates, so the shifts have to be applied
      // after the two lists are joined.
      const arrivingTasks =
        row.id === targetRow.id && !ownTasks.some(({ taskId }) => taskId === firstTask.taskId) ? [firstTask] : [];
      return {
        ...row,
        tasks: [...ownTasks, ...arrivingTasks].map((task) => (ids.includes(task.taskId) ? moveTask(task) : task)),
      };
    });
    gantt.rowData = createProvider(currentRows);
  };
  gantt.addEventListener('kxMove', change);
  gantt.addEventListener('kxResize', change);
}

function createGantt(
  name: string,
  { start, end, rows, dependencies }: Projects,
  properties: Partial<Gantt> = {},
): Gantt {
  // The properties of the sample come last and replace whole defaults, not single fields inside
  // them. For example, `dnd: {}` removes both moving and resizing.
  const gantt = make('kx-gantt', {
    start,
    end,
    rowData: createProvider(rows),
    dependencyData: createProvider(dependencies),
    dnd: { move: { tasks: 'enabled' }, resize: { tasks: 'enabled' } },
    selectionMode: 'multiple',
    rowAxis: { rendered: 'on' },
    ...properties,
  });
  gantt.ariaLabel = name;
  applyUserChanges(gantt, rows);
  return gantt;
}

/** Shows a Gantt chart next to a table. Their rows are aligned, and scroll together. */
function createPair(projects: Projects): HTMLElement {
  // The empty `rowAxis` replaces the default that displays row labels, because the table already
  // names the projects.
  const gantt = createGantt('Beside a table', projects, { ...axes, rowAxis: {} });
  const table = make('kx-table', {
    data: createProvider(projects.rows.map(({ id, label, tasks }) => ({ id, label, count: tasks.length }))),
    columns: [
      { headerText: 'Project', field: 'label' },
      { headerText: 'Tasks', field: 'count' },
    ],
    scrollPolicy: 'loadAll',
  });
  table.ariaLabel = 'Projects';
  // The header of the table gets the height calculated for the same `axes` that the chart uses.
  // With different axes, the rows would no longer line up.
  table.style.setProperty('--header-height', `${computeTableColumnHeaderHeight(undefined, undefined, axes)}px`);
  // The two listeners only pass on the vertical position, since the table has no time axis that
  // could follow the chart sideways.
  gantt.addEventListener('kxScrollPositionChange', () => {
    table.scrollPosition = { y: gantt.scrollPosition?.y ?? 0 };
  });
  table.addEventListener('scrollPositionChanged', () => {
    gantt.scrollPosition = { y: table.scrollPosition?.y ?? 0 };
  });
  return make('div', { className: 'gantt-pair' }, table, gantt);
}

/** Draws a task as a line with a dot at its end. */
function drawTask(context: object): { readonly insert: Element } {
  const size = 'content' in context && isRecord(context.content) ? context.content : {};
  const [width, height] = [Number(size.width), Number(size.height)];
  const path = document.createElementNS('http://www.w3.org/2000/svg', 'path');
  // For a task of 100 by 20, the line runs at height 10 from 0 to 95. The arc then draws a circle
  // of radius 5 around the point 100,10, the end of the task. It stops 0.01 below its start
  // because SVG omits an arc whose two ends are the same.
  path.setAttribute('d', `M0,${height / 2}H${width - 5}a5,5,0,1,1,0,0.01`);
  path.setAttribute('class', 'gantt-drawn-task');
  return { insert: path };
}

/**
 * A row of the hierarchy: either a project with its tasks as `children`, or a single task without
 * any.
 */
interface Phase {
  readonly id: string;
  readonly label: string;
  readonly tasks: Project['tasks'];
  readonly children?: readonly Phase[];
}

/**
 * The summary runs from the start of the first task to the end of the last, so the tasks have to
 * be in order of time. A project without tasks gets 0 for both. The ids of the children include
 * that of the project, which keeps keys unique across the tree.
 */
const toPhase = ({ id, label, tasks }: Project): Phase => ({
  id,
  label,
  tasks: [{ taskId: `${id}.all`, type: 'summary', start: tasks[0]?.start ?? 0, end: tasks.at(-1)?.end ?? 0 }],
  children: tasks.map((task) => ({ id: `${id}/${task.taskId}`, label: task.label ?? '', tasks: [task] })),
});

/**
 * The names are also the headings of the sections. The last two entries cover edge cases: a chart
 * without rows, and one whose end equals its start.
 */
const samples: Readonly<Record<string, () => HTMLElement>> = {
  'Every state': () => createGantt('Every state', states, { ...fineAxes, gridlines: { horizontal: 'visible' } }),
  'Overlapping tasks, and positions of labels': () =>
    createGantt('Overlapping tasks, and positions of labels', sharedRows, {
      ...fineAxes,
      taskDefaults: { overlap: { behavior: 'overlay' } },
    }),
  '2,000 rows': () =>
    createGantt('2,000 rows', createProjects(2000, 20, 10_000), {
      ...axes,
      scrollbars: { horizontal: 'on', vertical: 'on' },
    }),
  'Beside a table': () => createPair(createProjects(40, 8, 60)),
  'A hierarchy': () => {
    const projects = createProjects(12, 6, 0);
    // The tree replaces the flat rows of the default, but `applyUserChanges` still works with the
    // flat ones. Without the empty `dnd`, moving a task would replace the tree with a plain list.
    return createGantt('A hierarchy', projects, {
      ...axes,
      rowData: new ArrayTreeDataProvider(projects.rows.map(toPhase), { keyAttributes: 'id' }),
      expanded: new KeySetImpl(['0']),
      animationOnDataChange: 'auto',
      animationOnDisplay: 'auto',
      dnd: {},
    });
  },
  'Highlighted dependencies of the selected task': () =>
    createGantt('Highlighted dependencies of the selected task', createProjects(8, 6, 30), {
      ...axes,
      selectionBehavior: 'highlightDependencies',
      selection: ['2.2'],
    }),
  'Straight dependency lines': () =>
    createGantt('Straight dependency lines', createProjects(6, 5, 15), { ...axes, dependencyLineShape: 'straight' }),
  'Axes at the bottom, and selecting by dragging': () =>
    createGantt('Axes at the bottom, and selecting by dragging', states, {
      ...fineAxes,
      axisPosition: 'bottom',
      dragMode: 'select',
      timeCursor: 'on',
      dnd: {},
      referenceObjects: [
        { type: 'area', start: states.start, end: states.start + 86_400_000 },
        { value: states.start + 4.4 * 86_400_000, label: 'Today' },
      ],
    }),
  'Tasks drawn by the page': () =>
    createGantt('Tasks drawn by the page', createProjects(3, 4, 2), {
      ...axes,
      taskContent: { renderer: drawTask },
      taskDefaults: { labelPosition: 'none' },
    }),
  'No rows': () => createGantt('No rows', { ...states, rows: [], dependencies: [] }, fineAxes),
  'Wrong dates': () => createGantt('Wrong dates', { ...states, end: states.start }, fineAxes),
};

export const piece: Piece = {
  title: 'Gantt charts',
  render(host) {
    for (const [name, create] of Object.entries(samples)) {
      host.append(make('section', { className: 'workbench-tile gantt-sample' }, make('h3', {}, name), create()));
    }
    // The listeners belong to the elements created here, so there is no cleanup function to
    // return.
    return undefined;
  },
};
