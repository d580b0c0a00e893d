/*
 * Fills cards from sample records and reads the text of their primary item. The cards follow the
 * store, so a list of values that is dispatched later reaches them without another call of `show`,
 * and the tests wait until the text has changed. Each test ends its cards last, which removes
 * their subscriptions.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { actions, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { buildField } from '../../layout/fieldTemplate.ts';
import { getReportTemplate } from '../../reports/reportConfigs.ts';
import { REPORT_CONFIG_RESOURCE_NAME } from '../../vocabulary/serverNames.ts';
import { RecordCards } from './recordCards.ts';

useOfflineApp();

it('updates relative dates such as "Today" on the next day', async () => {
  // Registered before the clock is replaced, so that the real one returns even if the test fails.
  onTestFinished(() => void vi.useRealTimers());
  // Only `Date` is replaced, so timers keep running while the sample record is awaited.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 0, 12, 9) });
  const task = await sampleRecord('tasks', { ActivityId: 1, DueDate: '2027-01-12' });
  const primaryItem = buildField('Mobile.List', { name: 'DueDate' }, task.getDefinition().typeDefinition);
  if (!primaryItem) throw new Error('Tasks have no due date');
  const cards = new RecordCards({ stateId: 'list-1', objectName: 'tasks', template: { primaryItem } });
  const texts = [12, 13].map((day) => {
    vi.setSystemTime(new Date(2027, 0, day, 9));
    // The record keeps its key, so the second pass reuses the card. Only the day in its content
    // text differs, from the 12th to the 13th, and that alone makes `show` fill the card again.
    cards.show([task]);
    return cards.items.peek()[0]?.primaryItem?.value?.peek();
  });
  expect(texts).toEqual(['Today', 'Yesterday']);
  cards.end();
});

it("shows the meaning of a code even if its list depends on a field that isn't on the card", async () => {
  const deals = [
    await sampleRecord('opportunities', { OptyId: 1, StatusCode: 'WON', ReasonWonLostCode: 'SERVICE_WON' }),
    await sampleRecord('opportunities', { OptyId: 2, StatusCode: 'LOST', ReasonWonLostCode: 'RIVAL' }),
  ];
  const type = deals[0]?.getDefinition().typeDefinition;
  // The card gets only the reason. StatusCode stays on the record, so the cards must be filled
  // again from whole records when a dependent list arrives.
  const primaryItem = type && buildField('Mobile.List', { name: 'ReasonWonLostCode' }, type);
  if (!primaryItem) throw new Error('Deals have no reason');
  const cards = new RecordCards({ stateId: 'list-1', objectName: 'opportunities', template: { primaryItem } });
  cards.show(deals);
  const arrive = (status: string, LookupCode: string, Meaning: string) =>
    state.store.dispatch(
      actions.fetchLovSuccess(
        'opportunities',
        'ReasonWonLostCode',
        [{ LookupCode, Meaning }],
        '',
        '',
        { objectName: '' },
        status,
      ),
    );
  // Each list holds a single code, so both must arrive before the two texts are complete.
  arrive('WON', 'SERVICE_WON', 'Better service');
  arrive('LOST', 'RIVAL', 'A rival');
  const texts = () => cards.items.peek().map((card) => card.primaryItem?.value?.peek());
  await vi.waitUntil(() => texts().join() === 'Better service,A rival');
  expect(texts()).toEqual(['Better service', 'A rival']);
  cards.end();
});

it("shows a report's kind of chart as soon as its text is known, and never its code", async () => {
  const objectName = REPORT_CONFIG_RESOURCE_NAME;
  const report = await sampleRecord(objectName, { ReportConfigId: 1, ChartType: 'CRV_BAR' });
  const cards = new RecordCards({ stateId: 'list-1', objectName, template: getReportTemplate() });
  cards.show([report]);
  const text = () => cards.items.peek()[0]?.primaryItem?.value?.peek();
  expect(text()).toBe('');
  const list = [{ LookupCode: 'CRV_BAR', Meaning: 'Bar chart' }];
  state.store.dispatch(actions.fetchLovSuccess(objectName, 'ChartType', list, '', '', { objectName }));
  await expect.poll(text).toBe('Bar chart');
  cards.end();
});
