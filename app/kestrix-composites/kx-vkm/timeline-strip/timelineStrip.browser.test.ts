/*
 * Renders the strip with sample records and compares its visible texts and its events with the
 * given properties. Properties are also replaced on a strip already on the page, since some of its
 * state outlasts such a change.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { samplePeople, sampleTasks } from '../../../dev/cards/samples/sampleRows.ts';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import './index.ts';

const { show } = useElementPage();
const timelineTitle = { label: 'Tasks' };

/**
 * The arrow of "Show all" is an icon whose name is part of the text, so it is removed before
 * comparing.
 */
const textsOf = (strip: Element) =>
  [...strip.querySelectorAll<HTMLElement>('h2, .card-primary-item, .card-strip-show-more')].map(({ innerText }) =>
    innerText.replace('chevron_right', '').trim(),
  );

test('keeps the order, and shows "Show all" only if there are more than three records', async () => {
  const strip = await show('kx-vkm-timeline-strip', { items: samplePeople(5) });
  expect(textsOf(strip)).toEqual(['Aoife Brennan', 'Tomasz Zielinski', 'Sean Walsh', 'Show all']);
  Object.assign(strip, { items: sampleTasks(2), timelineTitle });
  await expect.poll(() => textsOf(strip)).toEqual(['Tasks', 'Send quote 1', 'Send quote 2']);
  // The cards go, but the title stays, because showTitle is never reset.
  strip.items = undefined;
  await expect.poll(() => textsOf(strip)).toEqual(['Tasks']);
});

// An empty list shows the title only if records can be created. Without a list, even that isn't
// enough, since the whole strip stays hidden.
test.each([
  [{ items: [] }, []],
  [{ items: [], showCreate: true }, ['Tasks']],
  [{ showCreate: true }, []],
])('with the properties %j, shows the texts %j', async (properties, texts) => {
  expect(textsOf(await show('kx-vkm-timeline-strip', { timelineTitle, ...properties }))).toEqual(texts);
});

test('every event includes the title of the strip', async () => {
  // Four records are one more than the strip shows, so "Show all" is there to press.
  const items = sampleTasks(4);
  const strip = await show('kx-vkm-timeline-strip', { items, timelineTitle, showCreate: true });
  const events = collectEvents(strip, 'timelineCreate', 'timelineViewAll', 'itemSelection', 'toggleTask');
  await press('Add');
  strip.querySelector<HTMLElement>('.card-primary-item')?.click();
  await page.getByRole('button', { name: 'Not completed' }).first().click();
  await press('Show all');
  const itemKey = items[0]?.itemKey;
  expect(events).toEqual([
    ['timelineCreate', timelineTitle],
    ['itemSelection', { itemKey, related: timelineTitle }],
    ['toggleTask', { itemKey, relatedObject: timelineTitle }],
    ['timelineViewAll', timelineTitle],
  ]);
});
