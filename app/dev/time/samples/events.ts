/** An item as a data provider returns it to a timeline. */
export interface TimelineEvent {
  readonly id: string;
  readonly seriesId: string;
  readonly start: number;
  /**
   * Missing for items that mark a single moment.
   */
  readonly end?: number;
  readonly title?: string;
  readonly description?: string;
  readonly itemType?: 'event' | 'duration-bar' | 'duration-event';
  /**
   * Allows further fields, such as `markerShape` or `svgStyle`, without declaring them. Their
   * values are unknown to the compiler, so a misspelt name isn't reported.
   */
  readonly [field: string]: unknown;
}

/**
 * Items together with the period that a timeline should cover, in milliseconds since 1970.
 */
export interface Events {
  readonly start: number;
  readonly end: number;
  readonly items: readonly TimelineEvent[];
}

const DAY = 86_400_000;
const actions = ['Call', 'Visit', 'Offer', 'Order', 'Complaint', 'Training', 'Invoice', 'Demo'];
/**
 * `createEvents` takes every third name. As 3 and 7 have no common divisor, it still reaches all
 * of them, in the order 0, 3, 6, 2, 5, 1, 4.
 */
const customers = ['Aldermoor', 'Brightwater', 'Castellan', 'Dunmere', 'Eastfold', 'Farrowgate', 'Greenhalgh'];

/** Creates a year of customer events. The result only depends on `count`. */
export function createEvents(count: number): Events {
  const start = new Date(2026, 0, 1).getTime();
  const end = new Date(2027, 0, 1).getTime();
  const items = Array.from({ length: count }, (_, index): TimelineEvent => {
    // Multiplying by 7919 and taking the remainder scatters the items over the year without random
    // numbers, so they aren't sorted by time. Index 1 gives 7919 of 10,007 parts of 355 days,
    // about 281 days after the start, and index 2 gives 5831 parts. Positions only repeat after
    // 10,007 items. The last ten days stay free because items can last up to nine.
    const itemStart = start + Math.floor(((index * 7919) % 10_007) * ((end - start - 10 * DAY) / 10_007));
    // Every fifth item gets a duration: index 5 lasts 6 days, and index 35 lasts 9. For the
    // others, spreading undefined adds nothing, so they have no `end` field at all.
    const optionalEnd = index % 5 === 0 ? { end: itemStart + (1 + (index % 9)) * DAY } : undefined;
    return {
      id: `${index}`,
      seriesId: index % 3 === 0 ? 'Service' : 'Sales',
      start: itemStart,
      ...optionalEnd,
      title: `${actions[index % actions.length]} ${index + 1}`,
      description: customers[(index * 3) % customers.length] ?? '',
    };
  });
  return { start, end, items };
}

/**
 * Month 2 is March, as months count from zero, so `day(3)` is midnight on March 3 in the local
 * time zone.
 */
const day = (date: number, hour = 0) => new Date(2026, 2, date, hour).getTime();

/** One item for each appearance that items can have. */
export const states: Events = {
  start: day(1),
  end: day(29),
  items: [
    { id: 'point', seriesId: 'Deals', start: day(3), title: 'Offer sent', description: 'Aldermoor' },
    { id: 'short', seriesId: 'Deals', start: day(3), title: 'Call', markerFillColor: 'var(--series-4)' },
    {
      id: 'same',
      seriesId: 'Deals',
      start: day(3),
      title: 'Demo',
      description: 'A text that’s too long for its bubble',
    },
    { id: 'bar', seriesId: 'Deals', start: day(9), end: day(14), title: 'Test phase', description: 'Five days' },
    { id: 'behind', seriesId: 'Deals', start: day(11), end: day(17), title: 'Second test' },
    {
      id: 'end',
      seriesId: 'Deals',
      start: day(28),
      title: 'Signed',
      description: 'At the end',
      markerShape: 'diamond',
      markerFillColor: 'var(--accent)',
      markerGradientFill: 'none',
    },
    { id: 'span', seriesId: 'Projects', start: day(2), end: day(9), itemType: 'duration-event', title: 'Planning' },
    {
      id: 'other',
      seriesId: 'Projects',
      start: day(7),
      end: day(13),
      itemType: 'duration-event',
      title: 'Installation',
    },
    {
      id: 'narrow',
      seriesId: 'Projects',
      start: day(15),
      end: day(16),
      itemType: 'duration-event',
      title: 'Handover with a name beside it',
    },
    {
      id: 'late',
      seriesId: 'Projects',
      start: day(27),
      end: day(28),
      itemType: 'duration-event',
      title: 'Last day',
      svgStyle: { fill: 'var(--accent-soft)' },
    },
  ],
};
