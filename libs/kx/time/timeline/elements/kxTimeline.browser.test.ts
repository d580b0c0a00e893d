/*
 * Renders timelines in a page and compares what users would see, such as texts, sizes and grid
 * lines, with the data that went in. Templates are tested through `page.bind`, plain properties
 * through `page.show`. After a property of a displayed element changes, a test has to await
 * `page.settle` before it reads the DOM again. Dates are in local time, and each test makes its
 * own data provider.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { expect, it } from 'vitest';
import { useTestPage } from '../../../testing/page.testing.ts';
import 'kxs/kxtimeline';

const page = useTestPage();

/**
 * Months count from 0, so 2 is March. The result is local midnight in milliseconds, to which tests
 * add a time of day.
 */
const day = (date: number) => new Date(2026, 2, date).getTime();
const range = { start: day(1), end: day(29), minorAxis: { scale: 'days', zoomOrder: ['days', 'hours'] } } as const;
const provide = (items: readonly object[]) => new ArrayDataProvider([...items], { keyAttributes: 'id' });
const textsIn = (root: Element) => [...root.querySelectorAll('text')].map((text) => text.textContent);

it('draws items from templates, in series with their own names', async () => {
  const calls = [
    { id: 1, team: 'north', about: 'Survey', on: day(2) },
    { id: 2, team: 'south', about: 'Offer', on: day(3) },
    { id: 3, team: 'north', about: 'Order', on: day(4) },
  ];
  const view = `<kx-timeline start="[[start]]" end="[[end]]" minor-axis.scale="days" data="[[calls]]">
    <template slot="itemTemplate" data-kx-as="call">
      <kx-timeline-item series-id="[[call.data.team]]" start="[[call.data.on]]" title="[[call.data.about]]"></kx-timeline-item>
    </template>
    <template slot="seriesTemplate" data-kx-as="team">
      <kx-timeline-series label="[['Team ' + team.id + ': ' + team.items.length]]"></kx-timeline-series>
    </template>
  </kx-timeline>`;
  await page.bind(view, { calls: provide(calls), start: day(1), end: day(29) });
  const names = ['Team north: 2', 'Team south: 1', 'Survey', 'Offer', 'Order'];
  // Calls 1 and 3 share a team, hence the count of 2 for the north. `arrayContaining` ignores the
  // order and other texts, such as the labels of the axis.
  expect(textsIn(page.host)).toEqual(expect.arrayContaining(names));
});

it('draws templates in bubbles, at their natural size', async () => {
  const view = `<kx-timeline start="[[start]]" end="[[end]]" minor-axis.scale="days" data="[[calls]]">
    <template slot="itemBubbleContentTemplate" data-kx-as="bubble">
      <svg><rect :width="[[bubble.data.size]]" height="30"></rect></svg>
    </template>
  </kx-timeline>`;
  const calls = provide([{ id: 1, start: day(2), size: 77 }]);
  await page.bind(view, { calls, start: day(1), end: day(29) });
  // The width comes from the item's own data, so 77 shows both that the template can read that
  // data and that nothing pads or scales the bubble.
  expect(page.find('.kx-timeline-item-card').getBoundingClientRect().width).toBe(77);
});

it('writes back the viewport and the scale, and keeps the viewport when new data arrives', async () => {
  const items = [{ id: 'a', start: day(2), title: 'Call' }];
  // The formatter gets ISO text, in which characters 11 and 12 are the hour: "2026-03-02T08:00"
  // gives "From 08".
  const shifts = { name: 'shifts', formatter: (date: string) => `From ${date.slice(11, 13)}` };
  const timeline = await page.show('<kx-timeline></kx-timeline>', {
    ...range,
    majorAxis: { scale: 'weeks' },
    minorAxis: { scale: 'days', zoomOrder: ['days', shifts] },
    data: provide(items),
  });
  const [zoomIn] = timeline.querySelectorAll('.kx-plx-button-outlined');
  // Clicks more than once because a single step of the zoom need not reach the next scale. The
  // minor axis must end at the last scale of its zoom order, while the major axis keeps its own.
  for (let turn = 0; turn < 10; turn++) zoomIn?.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  expect([timeline.minorAxis?.scale, timeline.majorAxis?.scale]).toEqual([shifts, 'weeks']);
  const { viewportStart, viewportEnd } = timeline;
  // Only text that is already in the format of `toISOString` survives this round trip, so the
  // check covers the format without fixing the times that the zoom leads to.
  expect([viewportStart, viewportEnd].map((time) => new Date(String(time)).toISOString())).toEqual([
    viewportStart,
    viewportEnd,
  ]);
  // The new item starts where the viewport does, so it can be seen without scrolling, and its text
  // proves that the new data was drawn before the viewport is compared.
  timeline.data = provide([...items, { id: 'b', start: viewportStart, title: 'Visit' }]);
  await page.settle();
  expect(textsIn(timeline)).toContain('Visit');
  expect([timeline.viewportStart, timeline.viewportEnd]).toEqual([viewportStart, viewportEnd]);
});

it('shows the time of day of an item even on an axis of days, unless the item starts at midnight', async () => {
  const items = [
    { id: 'day', start: day(2), title: 'Trade fair' },
    { id: 'hour', start: day(3) + 10.5 * 3_600_000, title: 'Call' },
    { id: 'second', start: day(4) + 45_000, title: 'Signal' },
  ];
  const timeline = await page.show('<kx-timeline></kx-timeline>', { ...range, data: provide(items) });
  const dates = [...timeline.querySelectorAll('.kx-timeline-item-card')].map((card) => {
    card.dispatchEvent(new MouseEvent('mousemove', { bubbles: true }));
    // Some versions of the locale data put a narrow no-break space before AM and PM. A normal
    // space lets the expected texts match either way.
    return page.find('.kx-plx-datatip tr:nth-child(2) td:last-child').textContent.replace('\u202f', ' ');
  });
  expect(dates).toEqual(['Mar 2, 2026', 'Mar 3, 2026, 10:30 AM', 'Mar 4, 2026, 12:00:45 AM']);
});

it('keeps the scales of two timelines on a page separate', async () => {
  const element = await page.show('<div><kx-timeline></kx-timeline><kx-timeline></kx-timeline></div>');
  const data = provide([{ id: 'a', start: day(2), title: 'Call' }]);
  const [days, weeks] = element.querySelectorAll('kx-timeline');
  // All lines of the minor axis share one path, in which each line begins with an M command, so
  // the number of M's is the number of lines. A missing path counts as 0.
  const countLines = (timeline = days) =>
    timeline?.querySelector('.kx-timeline-minor-line')?.getAttribute('d')?.match(/M/g)?.length ?? 0;
  const view = { viewportStart: day(1), viewportEnd: day(29), data };
  Object.assign(days ?? {}, { ...range, ...view });
  await page.settle();
  const before = countLines();
  Object.assign(weeks ?? {}, { ...range, ...view, minorAxis: { scale: 'weeks' } });
  await page.settle();
  expect(countLines()).toBe(before);
  // No count is less than 0, so this also fails if the first timeline drew no lines at all.
  expect(countLines(weeks)).toBeLessThan(before);
});
