/*
 * Tests the order in which the parts of a page appear while their records are still arriving.
 * `strip` builds a part with its own observables, and `arrive` plays the moment when its records
 * come. Each test calls `arrange` several times on one PartOrder, because the result depends on
 * what earlier calls have placed.
 */
import { observable } from 'kxs/kxobservable';
import { beforeEach, expect, test } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import type { StripPart } from './pageParts.ts';
import { PartOrder } from './partOrder.ts';

useOfflineApp();
let samplePeople: typeof import('../../dev/cards/samples/sampleRows.ts')['samplePeople'];

beforeEach(async () => {
  // Must be imported after the app has started, because the module formats values while it is loaded.
  ({ samplePeople } = await import('../../dev/cards/samples/sampleRows.ts'));
});

/**
 * Without a `count`, the part is still loading. A `count` of 0 means loaded but empty, which
 * PartOrder treats differently.
 */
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

test('parts appear after those above them are loaded, and empty parts come last', () => {
  const [contacts, leads, tasks, notes] = [strip('contacts', 2), strip('leads'), strip('tasks', 0), strip('notes', 1)];
  const parts = [contacts, leads, tasks, notes].map(({ part }) => part);
  // `seenCount` is declared only below. That works because PartOrder calls the function in
  // `arrange`, not in its constructor.
  const order = new PartOrder(() => seenCount);
  let seenCount = 0;
  const titles = (shouldWait: boolean) =>
    order.arrange(parts, shouldWait).map((part) => ('strip' in part ? part.strip.name : ''));
  expect(titles(true)).toEqual(['contacts']);
  expect(titles(false)).toEqual(['contacts', 'notes']);
  seenCount = 1;
  leads.arrive(1);
  // Contacts has been seen and stays first. Leads goes above notes, which was placed but not seen,
  // and the empty tasks may appear now that nothing is loading.
  expect(titles(false)).toEqual(['contacts', 'leads', 'notes', 'tasks']);
});

test('a part that arrives late never moves parts that the user has seen', () => {
  const [contacts, leads, tasks, notes] = [strip('contacts'), strip('leads', 1), strip('tasks', 1), strip('notes', 1)];
  const parts = [contacts, leads, tasks, notes].map(({ part }) => part);
  const order = new PartOrder(() => 2);
  expect(order.arrange(parts, false)).toEqual([leads, tasks, notes].map(({ part }) => part));
  // Two of the three placed parts count as seen, so contacts gets the third place, although the
  // layout has it first.
  contacts.arrive(1);
  expect(order.arrange(parts, false)).toEqual([leads, tasks, contacts, notes].map(({ part }) => part));
});
