import { expect, it, vi } from 'vitest';
import { actions, state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { buildField } from '../../layout/fieldTemplate.ts';
import { RecordCards } from './recordCards.ts';

useOfflineApp();

it('explains codes from lists that depend on a field that the card does not show', async () => {
  const deals = [
    await sampleRecord('opportunities', { OptyId: 1, StatusCode: 'WON', ReasonWonLostCode: 'SERVICE_WON' }),
    await sampleRecord('opportunities', { OptyId: 2, StatusCode: 'LOST', ReasonWonLostCode: 'RIVAL' }),
  ];
  const type = deals[0]?.getDefinition().typeDefinition;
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
  arrive('WON', 'SERVICE_WON', 'Better service');
  arrive('LOST', 'RIVAL', 'A rival');
  const texts = () => cards.items.peek().map((card) => card.primaryItem?.value?.peek());
  await vi.waitUntil(() => texts().join() === 'Better service,A rival');
  expect(texts()).toEqual(['Better service', 'A rival']);
  cards.end();
});
