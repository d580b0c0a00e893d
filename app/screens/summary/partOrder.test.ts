import { observable } from 'kxs/kxobservable';
import { beforeEach, expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import type { StripPart } from './pageParts.ts';
import { PartOrder } from './partOrder.ts';

useOfflineApp();
let samplePeople: typeof import('../../dev/cards/samples/sampleRows.ts')['samplePeople'];

beforeEach(async () => {
  // Imported only now that the app has started, because loading the samples already formats values.
  ({ samplePeople } = await import('../../dev/cards/samples/sampleRows.ts'));
});

function strip(label: string, count?: number) {
  const cards = observable(samplePeople(count ?? 0));
  const isAwaited = observable(count === undefined);
  const part: StripPart = {
    strip: { name: label, label, props: {}, createAccess: true },
    cards,
    cardType: undefined,
    isAwaited,
    missingReason: observable(''),
    isShown: observable(true),
    isRow: observable(true),
    canCreate: observable(true),
  };
  const arrive = (number: number) => {
    cards.value = samplePeople(number);
    isAwaited.value = false;
  };
  return { part, arrive };
}

test('parts wait for those above them, empty ones for all others, and visible ones never move', () => {
  const [contacts, leads, tasks, notes] = [strip('contacts', 2), strip('leads'), strip('tasks', 0), strip('notes', 1)];
  const parts = [contacts, leads, tasks, notes].map(({ part }) => part);
  const order = new PartOrder();
  const titles = (shouldWait: boolean) =>
    order.arrange(parts, shouldWait).map((part) => ('strip' in part ? part.strip.name : ''));
  expect(titles(true)).toEqual(['contacts']);
  expect(titles(false)).toEqual(['contacts', 'notes']);
  leads.arrive(1);
  expect(titles(false)).toEqual(['contacts', 'notes', 'leads', 'tasks']);
  tasks.arrive(1);
  expect(titles(false)).toEqual(['contacts', 'notes', 'leads', 'tasks']);
  expect(new PartOrder().arrange(parts, true)).toEqual(parts);
});
