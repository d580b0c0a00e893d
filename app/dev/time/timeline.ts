/*
 * Shows a series of timelines, one tile for each sample. A sample is a function that creates its
 * timeline when the piece is rendered, from shared defaults that its own properties can replace.
 * When the user moves or resizes items, an event handler works out the shift, applies it to copies
 * of the items and gives the timeline a new data provider. The sample data itself is never
 * changed.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import 'kxs/kxtimeline';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';
import { createEvents, type Events, states, type TimelineEvent } from './samples/events.ts';
import { createVisitRenderer } from './samples/visits.ts';
import './timeline.css';

type Timeline = HTMLElementTagNameMap['kx-timeline'];

/**
 * Copies the items, because they are read-only here and the provider takes a mutable array. The
 * ids serve as keys.
 */
const createProvider = (items: readonly TimelineEvent[]) => new ArrayDataProvider([...items], { keyAttributes: 'id' });

const axes = {
  minorAxis: { scale: 'weeks', zoomOrder: ['months', 'weeks', 'days', 'hours'] },
  majorAxis: { scale: 'months' },
};

/**
 * The default of createTimeline. Samples that cover a longer time replace it with the coarser axes
 * above.
 */
const fineAxes = {
  minorAxis: { scale: 'days', zoomOrder: ['weeks', 'days', 'hours'] },
  majorAxis: { scale: 'weeks' },
};

/**
 * The null check is needed because typeof null is "object" too.
 */
const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null;

/** Updates the data when the user changes items, as an application would. */
function applyUserChanges(timeline: Timeline, items: readonly TimelineEvent[]): void {
  // Holds the result of the latest change, so that a second move starts from where the first one
  // ended.
  let currentItems = items;
  const change = ({ detail }: Event & { readonly detail?: unknown }) => {
    // Details of another shape are ignored, which leaves the data as it is.
    if (!isRecord(detail) || !Array.isArray(detail.itemContexts)) return;
    const ids = detail.itemContexts.flatMap((context: unknown) =>
      isRecord(context) && isRecord(context.data) ? [context.data.id] : [],
    );
    // The new times are compared with the first reported item, and the difference is applied to
    // all reported ones. If that item went from 2 to 4 March, the others also move by two days and
    // keep their distances.
    const first = currentItems.find(({ id }) => id === ids[0]);
    if (!first) return;
    const startShift = Date.parse(String(detail.start)) - first.start;
    // An item without an end is measured by its start. The update below doesn't give it an end
    // either.
    const endShift = Date.parse(String(detail.end)) - (first.end ?? first.start);
    currentItems = currentItems.map((item) =>
      ids.includes(item.id)
        ? { ...item, start: item.start + startShift, ...(item.end && { end: item.end + endShift }) }
        : item,
    );
    timeline.data = createProvider(currentItems);
  };
  timeline.addEventListener('kxMove', change);
  timeline.addEventListener('kxResize', change);
}

/**
 * The properties are spread last, so they win over the defaults. The spread is shallow: an axis
 * given by a sample replaces the whole default axis instead of being merged with it.
 */
function createTimeline(name: string, { start, end, items }: Events, properties: Partial<Timeline> = {}): Timeline {
  const timeline = make('kx-timeline', {
    start,
    end,
    data: createProvider(items),
    selectionMode: 'multiple',
    dnd: { move: { items: 'enabled' }, resize: { items: 'enabled' } },
    ...fineAxes,
    ...properties,
  });
  timeline.ariaLabel = name;
  applyUserChanges(timeline, items);
  return timeline;
}

/**
 * Keeps the time range, so the timeline doesn't shrink to the items that are left.
 */
const filterSeries = ({ items, ...range }: Events, seriesId: string): Events => ({
  ...range,
  items: items.filter((item) => item.seriesId === seriesId),
});

/**
 * Local midnight on 11 March and 1 May, as months count from 0.
 */
const [today, inMay] = [new Date(2026, 2, 11).getTime(), new Date(2026, 4, 1).getTime()];

const samples: Readonly<Record<string, () => HTMLElement>> = {
  'Every state': () =>
    createTimeline('Every state', states, {
      selection: ['bar'],
      referenceObjects: [{ value: today, label: 'Today' }],
      scrollbars: { horizontal: 'on', vertical: 'on' },
    }),
  '1,000 events': () => createTimeline('1,000 events', createEvents(1000), { ...axes, overview: { rendered: 'on' } }),
  'One series': () => createTimeline('One series', filterSeries(states, 'Deals'), { overview: { rendered: 'on' } }),
  // The empty major axis replaces the one in weeks from the defaults.
  Vertical: () =>
    createTimeline('Vertical', states, {
      orientation: 'vertical',
      majorAxis: {},
      className: 'timeline-upright',
      overview: { rendered: 'on' },
    }),
  'Page by page': () =>
    createTimeline('Page by page', createEvents(200), {
      ...axes,
      viewportNavigationMode: 'discrete',
      viewportStart: inMay,
      viewportEnd: inMay + 21 * 86_400_000,
    }),
  'Page by page, with items that extend beyond the page': () =>
    createTimeline('Page by page, with items that extend beyond the page', filterSeries(states, 'Projects'), {
      viewportNavigationMode: 'discrete',
      viewportStart: states.start + 7 * 86_400_000,
      viewportEnd: states.start + 14 * 86_400_000,
    }),
  'Custom content': () =>
    createTimeline('Custom content', filterSeries(states, 'Deals'), {
      itemBubbleContentRenderer: createVisitRenderer(),
    }),
  'No events': () => createTimeline('No events', { ...states, items: [] }),
  'Wrong dates': () => createTimeline('Wrong dates', { ...states, end: states.start }),
};

export const piece: Piece = {
  title: 'Timelines',
  render(host) {
    // Entries keep the order in which they are written, as none of the names is a plain integer. A
    // name such as "1000" would come first.
    for (const [name, create] of Object.entries(samples)) {
      host.append(make('section', { className: 'workbench-tile timeline-sample' }, make('h3', {}, name), create()));
    }
    return undefined;
  },
};
