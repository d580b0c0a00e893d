/*
 * Builds lists of template items for the strips and cards of the demo pages. The makers of people,
 * visits and tasks only choose a style and the contents of the slots; they all go through one
 * function that adds the key and the menu. Titles for strips and two actions with follow-up
 * choices complete the set.
 */
import { observable } from 'kxs/kxobservable';
import type { StripTitle } from '../../../kestrix-composites/kx-vkm/card-strip/index.ts';
import type { ContextualAction } from '../../../layout/contextualAction.ts';
import type { TemplateItem } from '../../../templates/templateItem.ts';
import { type SampleSlots, sampleActions, sampleAvatar, sampleField, sampleItem } from './sampleItems.ts';

/**
 * One very long word comes before short ones, so both a break inside a word and normal wrapping
 * are put to the test.
 */
export const longText = 'Donaudampfschifffahrtselektrizitätenhauptbetriebswerk with all its branches in the south';

/**
 * Leaving out the count differs from passing 0: the first gives a title without a count, the
 * second an observable that holds 0.
 */
export const sampleTitle = (label: string, count?: number): StripTitle => ({
  name: label,
  label,
  labelSingular: 'Member',
  count: count === undefined ? undefined : observable(count),
});

/** Creates items with a menu. Their keys are 1, 2, 3 and so on. */
export const sampleRows = (style: string, rows: readonly SampleSlots[]): TemplateItem[] =>
  rows.map((slots, at) => {
    // Keys start again at 1 in each call, so they are unique within one list but not across two
    // lists.
    const item = { ...sampleItem(style, slots), itemKey: { name: 'Id', value: observable<unknown>(at + 1) } };
    item.contextualActions.value = sampleActions;
    return item;
  });

/**
 * The order matters, because index 3 gets the owner flag. A list of three people or fewer
 * therefore has no owner, and a count of 50 still gives five people, since slice stops at the end.
 */
const names = ['Aoife Brennan', 'Tomasz Zielinski', 'Sean Walsh', 'Niamh Doyle', 'Mary Ann Lee'];

/** Returns up to five people. The fourth is the owner. */
export const samplePeople = (count: number): TemplateItem[] =>
  sampleRows(
    'mstyle101',
    names.slice(0, count).map((name, at) => ({
      avatarItem: sampleAvatar(name),
      primaryItem: sampleField(name, { label: 'Name' }),
      secondaryItem: 'Plant manager',
      primaryIndicator: sampleField(at === 3 ? 'Y' : 'N', { label: 'Owns', rawDisplayType: 'owner' }),
      phoneItem: '021 555 0142',
      emailItem: 'office@ballymore.example',
    })),
  );

/** Returns one visit for each day. */
export const sampleVisits = (...days: readonly string[]): TemplateItem[] =>
  sampleRows(
    'mstyle119',
    days.map((day) => ({
      primaryItem: 'Site visit',
      secondaryItem: sampleField(day, { rawDisplayType: 'monthDateYearLong', bucketize: true }),
    })),
  );

/**
 * The count has no upper limit here; 5 gives the quotes numbered 1 to 5.
 */
export const sampleTasks = (count: number): TemplateItem[] =>
  sampleRows(
    'mstyle110',
    Array.from({ length: count }, (_, at) => ({
      primaryItem: `Send quote ${at + 1}`,
      secondaryItem: 'Ballymore Creamery',
      tertiarySubItem: 'Open',
    })),
  );

/**
 * Turns pairs of id and label into choices that all carry the same icon.
 */
const choices = (...entries: readonly (readonly [id: string, label: string])[]) =>
  entries.map(([id, label]) => ({ id, label, icon: 'check' }));

/** Both actions ask the user a question first. */
export const sampleSeriesActions: readonly ContextualAction[] = [
  {
    name: 'apptRecurEdit',
    label: 'Edit',
    icon: 'edit',
    value: 'EDIT',
    type: 'apptRecurEdit',
    children: {
      childActions: choices(
        ['apptRecurEdit.instance', 'This appointment'],
        ['apptRecurEdit.series', 'The whole series'],
      ),
    },
  },
  {
    name: 'delete',
    label: 'Delete',
    icon: 'trash',
    value: 'DELETE',
    type: 'confirm',
    children: {
      text: 'Delete this record?',
      childActions: choices(['delete.confirm', 'Yes'], ['delete.cancel', 'No']),
    },
  },
];
