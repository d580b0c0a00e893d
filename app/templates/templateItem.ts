import { type Observable, type ObservableArray, observable, observableArray } from 'kxs/kxobservable';
import type { ContextualAction } from '../layout/contextualAction.ts';
import type { FieldDefinition } from '../layout/definition.ts';
import type { FilledField, LayoutField } from '../layout/layoutField.ts';
import type { CardTemplate, CollectionTemplate, FieldSetTemplate, SlotName } from '../layout/layoutTemplate.ts';
import { Constants } from '../vocabulary/index.ts';
import type { FieldSource } from './fill/fieldSource.ts';
import { awaitPartner, fillField, fillKey } from './fill/fillField.ts';
import { isEmpty, isValues } from './record.ts';
import { write } from './values/liveValue.ts';

/** Whether changes of the record wait for the server, or were refused. */
export type SyncStatus = '' | 'pending' | 'failed';

type Slots = Partial<Record<SlotName, LayoutField>>;

/** What one record looks like on a card: made from the card's template, and then filled. */
export interface TemplateItem extends Slots {
  readonly itemKey?: FilledField;
  /** Of a card that has its fields one below the other. */
  readonly items?: readonly LayoutField[];
  readonly templateType: string | undefined;
  /** Of a list's first card, as the layout names them. */
  readonly fields?: readonly FieldDefinition[];
  readonly contextualActions: ObservableArray<ContextualAction>;
  readonly syncStatus: Observable<SyncStatus>;
  readonly selected: Observable<boolean>;
  /** Off while the card is so far out of sight that its place is enough. */
  readonly isDrawn: Observable<boolean>;
  /** The heading over the group that the card begins. */
  readonly bucketTitle: Observable<string>;
  isFavorite?: Observable<boolean>;
  /** What the card is called for those who have it read to them. */
  ariaLabel?: Observable<unknown>;
  /** On search results. */
  entity?: { readonly name: string; readonly icon: string | undefined };
}

export type ItemTemplate = CardTemplate | CollectionTemplate | FieldSetTemplate;

const isField = (value: unknown): value is LayoutField => isValues(value) && 'rawDisplayType' in value;

const listedFields = (template: object): readonly LayoutField[] | undefined =>
  'items' in template && Array.isArray(template.items) ? template.items.filter(isField) : undefined;

/** All fields of a card, in places and in a list. */
export const fieldsOf = (template: object): readonly LayoutField[] => [
  ...Object.values(template).filter(isField),
  ...(listedFields(template) ?? []),
];

/**
 * A field with nothing filled in. It reads its plan through its prototype, so that all records of a list share one, which
 * is frozen for that. Only what a record changes of the plan is its own.
 */
function makeField(plan: LayoutField): LayoutField {
  const own = (value: LayoutField['icon']) => ({ value, writable: true, enumerable: true });
  return Object.create(Object.freeze(plan), { icon: own(plan.icon), type: own(plan.type) });
}

export function makeItem(template: ItemTemplate): TemplateItem {
  const items = listedFields(template)?.map(makeField);
  return {
    ...Object.fromEntries(
      Object.entries(template).flatMap(([name, field]) => (isField(field) ? [[name, makeField(field)]] : [])),
    ),
    ...(items && { items }),
    ...('itemKey' in template && template.itemKey && { itemKey: { ...template.itemKey } }),
    ...('fields' in template && template.fields && { fields: template.fields }),
    templateType: 'templateType' in template ? template.templateType : undefined,
    contextualActions: observableArray<ContextualAction>(),
    syncStatus: observable<SyncStatus>(''),
    selected: observable(false),
    isDrawn: observable(true),
    bucketTitle: observable(''),
  };
}

/** Fields that show related records wait for those. */
export function fillFields(fields: readonly LayoutField[], source: FieldSource): void {
  for (const field of fields) {
    if (field.isM2MRelatedObjectField) awaitPartner(field, source.values);
    else fillField(field, source);
  }
}

/** A task is called by its subject, wherever the layout has that. What belongs to one comes here as a task, too. */
function titleOf({ primaryItem, secondaryItem }: TemplateItem, objectType: string): LayoutField | undefined {
  const isSecond =
    objectType === Constants.REPORT_CONFIG_RESOURCE_NAME ||
    (objectType === 'tasks' && secondaryItem?.name === 'Subject');
  return isSecond ? secondaryItem : primaryItem;
}

/** For those who have the card read to them. */
export function nameItem(item: TemplateItem, objectType: string): void {
  const text = titleOf(item, objectType)?.value?.peek();
  const name = isEmpty(text) ? item.itemKey?.ariaLabel?.peek() : text;
  if (!isEmpty(name)) item.ariaLabel = write(item.ariaLabel, name);
}

/** Fills all that a card shows of its record, and names the card after it. */
export function fillItem(item: TemplateItem, source: FieldSource): void {
  const { itemKey } = item;
  fillFields(fieldsOf(item), source);
  if (itemKey) fillKey(itemKey, source.values);
  nameItem(item, source.objectType);
}

export const isTemplateItem = (value: unknown): value is TemplateItem => isValues(value) && 'syncStatus' in value;

export const keyOf = (item: TemplateItem): string => String(item.itemKey?.value?.peek() ?? '');

/** Puts other cards into a list that people look at. Those that stay keep their places on the page. */
export function replaceItems<Item>(items: ObservableArray<Item>, next: readonly Item[]): void {
  const held = items.peek();
  if (held.length !== next.length || next.some((item, at) => item !== held[at])) items.value = next;
}
