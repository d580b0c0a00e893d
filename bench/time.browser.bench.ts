/*
 * Measures Gantt charts and timelines. The Gantt measurements compare a large plan with a small
 * one in the same component, so they show what rows outside the visible part cost, first through
 * the `kx-gantt` element and then through the toolkit class for panning and zooming. The timeline
 * measurements compare the toolkit's `Timeline` with vis-timeline on the same 1,000 events.
 * Drawing functions for timelines return a zoom function, which keeps the drawn chart for later
 * steps. Sizes are read after the steps to force the layout.
 */
import { createEvents } from 'app/dev/time/samples/events.ts';
import { createProjects } from 'app/dev/time/samples/projects.ts';
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { Context as PageContext } from 'kxs/kxcontext';
import 'kxs/kxgantt';
import { Gantt } from 'kxs/kxgantt-toolkit';
import { Context } from 'kxs/kxplx-toolkit';
import { createScaleConverters } from 'kxs/kxtimeaxis-toolkit';
import { Timeline } from 'kxs/kxtimeline-toolkit';
import { Timeline as OtherTimeline } from 'vis-timeline/standalone';
import { height, makeHost, width } from './drawings.ts';
import { measure } from './harness.ts';
import 'app/theme/index.css';
import 'vis-timeline/styles/vis-timeline-graph2d.min.css';

const axes = {
  majorAxis: { scale: 'months', zoomOrder: ['years', 'months', 'weeks'] },
  minorAxis: { scale: 'weeks', zoomOrder: ['months', 'weeks', 'days'] },
};
const largePlan = createProjects(2000, 20, 10_000);
/** A small chart with about as many visible tasks as the large one. */
const smallPlan = createProjects(20, 20, 100);
/**
 * This text isn't derived from the plan, so it has to change together with the arguments above:
 * 2000 rows of 20 tasks make 40,000.
 */
const largePlanSize = '2,000 rows, 40,000 tasks and 10,000 dependencies';

async function showGantt(host: HTMLElement, { start, end, rows, dependencies }: typeof largePlan): Promise<number> {
  const gantt = document.createElement('kx-gantt');
  const provide = (items: readonly object[]) => new ArrayDataProvider([...items], { keyAttributes: 'id' });
  // All properties are set before the element enters the page, so it starts with the complete
  // data.
  Object.assign(gantt, { start, end, ...axes, rowData: provide(rows), dependencyData: provide(dependencies) });
  host.append(gantt);
  await PageContext.getPageContext().getBusyContext().whenReady();
  // Reading the height forces the layout, so it belongs to the measured time.
  return gantt.querySelectorAll('path').length + gantt.offsetHeight;
}

/**
 * Only the custom element needs this attribute on its host. The measurements that use toolkit
 * classes call `makeHost` directly.
 */
function prepareHost(): HTMLElement {
  const host = makeHost();
  host.dataset.kxBindingProvider = 'none';
  return host;
}

measure({
  name: `time/first drawing of a gantt with ${largePlanSize}`,
  limit: 1000,
  rounds: 7,
  prepare: prepareHost,
  work: (host) => showGantt(host, largePlan),
  baseline: (host) => showGantt(host, smallPlan),
  cleanUp: (host) => host.remove(),
});

interface Drawing {
  readonly gantt: Gantt;
  end(): void;
}

function draw({ start, end, rows, dependencies }: typeof largePlan): Drawing {
  const host = makeHost();
  const context = new Context(host);
  const gantt = new Gantt(context);
  context.getStage().addChild(gantt);
  // The toolkit class gets tasks with an `id`, copied from `taskId`, whereas the element above
  // gets the rows as they are.
  const tasksOf = (tasks: (typeof rows)[number]['tasks']) => tasks.map((task) => ({ ...task, id: task.taskId }));
  const _resources = { converter: createScaleConverters() };
  const records = rows.map((row) => ({ ...row, tasks: tasksOf(row.tasks) }));
  gantt.render({ start, end, ...axes, rows: records, dependencies, _resources }, width, height);
  const finish = () => {
    context.destroy();
    host.remove();
  };
  return { gantt, end: finish };
}

const frameCount = 20;
/** Milliseconds for a frame. */
const frameTime = 16;

/** Runs a step for each frame, followed by a layout of the page, as in a browser. */
function repeat({ gantt }: Drawing, step: (gantt: Gantt, index: number) => void): number {
  let sum = 0;
  for (let index = 0; index < frameCount; index++) {
    step(gantt, index);
    // Reading the width forces a layout in each round. The sum gives every reading a use.
    sum += gantt.getElem().getBoundingClientRect().width;
  }
  return sum;
}

/**
 * Panning adds up to 400 by 600 over the 20 frames. Zooming enlarges for ten frames, up to about
 * 2.6 times, and then shrinks by the same factor, so it ends at the scale where it began.
 */
const gestures: Readonly<Record<string, (gantt: Gantt, index: number) => void>> = {
  pan: (gantt) => gantt.panBy(20, 30),
  zoom: (gantt, index) => gantt.zoomBy(index < frameCount / 2 ? 1.1 : 1 / 1.1),
};

for (const [name, step] of Object.entries(gestures)) {
  // The limit is 20 frames of 16 milliseconds, which makes 320 for the whole gesture.
  measure({
    name: `time/${name} a gantt with ${largePlanSize}, ${frameCount} frames`,
    limit: frameCount * frameTime,
    prepare: (side) => draw(side === 'work' ? largePlan : smallPlan),
    work: (drawing) => repeat(drawing, step),
    baseline: (drawing) => repeat(drawing, step),
    cleanUp: (drawing) => drawing.end(),
  });
}

const { start, end, items } = createEvents(1000);
const zoomCount = 10;

/** Forces a layout of the page, as before each frame. */
const forceLayout = (host: HTMLElement) => host.querySelector('text, .vis-item')?.getBoundingClientRect().width ?? 0;

function drawTimeline(host: HTMLElement): (factor: number) => number {
  const context = new Context(host);
  const timeline = new Timeline(context);
  context.getStage().addChild(timeline);
  const minorAxis = { scale: 'months', zoomOrder: ['months', 'weeks', 'days'] };
  const viewport = { viewportStart: start, viewportEnd: end };
  const series = [{ items }];
  timeline.render(
    { start, end, ...viewport, minorAxis, series, _resources: { converter: createScaleConverters() } },
    width,
    height,
  );
  return (factor) => {
    timeline.zoomBy(factor);
    return forceLayout(host);
  };
}

function drawOther(host: HTMLElement): (factor: number) => number {
  // Items without an end keep none, instead of getting an `end` that is undefined.
  const records = items.map(({ id, title, description, start: from, end: to }) => ({
    id,
    content: `${title} ${description}`,
    start: from,
    ...(to && { end: to }),
  }));
  const timeline = new OtherTimeline(host, records, {
    start,
    end,
    min: start,
    max: end,
    height,
    showCurrentTime: false,
  });
  // Draws at once. Otherwise, the library may leave the work for a later frame, outside the
  // measurement.
  timeline.redraw();
  // The visible span is remembered between calls, because `setWindow` takes absolute times instead
  // of a factor. With a span of 120, a factor of 1.2 leaves 100, which is 50 on either side of the
  // fixed middle.
  let span = end - start;
  return (factor) => {
    span /= factor;
    const middle = (start + end) / 2;
    timeline.setWindow(middle - span / 2, middle + span / 2, { animation: false });
    timeline.redraw();
    return forceLayout(host);
  };
}

measure({
  name: 'time/draw a timeline of 1,000 items',
  prepare: makeHost,
  work: (host) => {
    drawTimeline(host);
    return forceLayout(host);
  },
  baseline: (host) => {
    drawOther(host);
    return forceLayout(host);
  },
  cleanUp: (host) => host.remove(),
  goal: 1,
});

measure({
  name: `time/zoom a timeline of 1,000 items, ${zoomCount} times`,
  // Draws the timeline here, so that only the zooming is measured.
  prepare: (side) => {
    const host = makeHost();
    return { host, zoom: side === 'work' ? drawTimeline(host) : drawOther(host) };
  },
  // Zooms in five times, to about 2.5 times the scale, and back out five times, so the last steps
  // show the whole range again.
  work: ({ zoom }) => Array.from({ length: zoomCount }, (_, index) => zoom(index < zoomCount / 2 ? 1.2 : 1 / 1.2)),
  baseline: ({ zoom }) => Array.from({ length: zoomCount }, (_, index) => zoom(index < zoomCount / 2 ? 1.2 : 1 / 1.2)),
  cleanUp: ({ host }) => host.remove(),
  goal: 1,
});
