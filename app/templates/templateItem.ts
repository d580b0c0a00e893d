import { type Observable, type ObservableArray, observable, observableArray } from 'kxs/kxobservable';
import type { ContextualAction } from '../layout/contextualAction.ts';
import type { FieldDefinition } from '../layout/definition.ts';
import type { FilledField, LayoutField } from '../layout/layoutField.ts';
import type { CardTemplate, CollectionTemplate, FieldSetTemplate, SlotName } from '../layout/layoutTemplate.ts';
import { Constants } from '../vocabulary/index.ts';
import type { FieldSource } from './fill/fieldSource.ts';
import { fillField, fillKey, prepareRelatedField } from './fill/fillField.ts';
import { isEmpty, isValues } from './record.ts';
import { write } from './values/liveValue.ts';

/** Status of the record's queued changes. Empty if there are none. */
export type SyncStatus = '' | 'pending' | 'failed';

type Slots = Partial<Record<SlotName, LayoutField>>;

/** Card of a record, created from a template and then filled. */
export interface TemplateItem extends Slots {
  readonly itemKey?: FilledField;
  /** Only set on cards that show their fields one below the other. */
  readonly items?: readonly LayoutField[];
  readonly templateType: string | undefined;
  /** Only set on the first card of a list: the fields as defined in the layout. */
  readonly fields?: readonly FieldDefinition[];
  readonly contextualActions: ObservableArray<ContextualAction>;
  readonly syncStatus: Observable<SyncStatus>;
  readonly selected: Observable<boolean>;
  /** False while the card is far outside the visible area, where an empty placeholder is enough. */
  readonly isDrawn: Observable<boolean>;
  /** Heading of the group that starts with this card. */
  readonly bucketTitle: Observable<string>;
  isFavorite?: Observable<boolean>;
  /** Label for screen readers. */
  ariaLabel?: Observable<unknown>;
  /** Only set on search results. */
  entity?: { readonly name: string; readonly icon: string | undefined };
}

export type ItemTemplate = CardTemplate | CollectionTemplate | FieldSetTemplate;

const isField = (value: unknown): value is LayoutField => isValues(value) && 'rawDisplayType' in value;

const listedFields = (template: object): readonly LayoutField[] | undefined =>
  'items' in template && Array.isArray(template.items) ? template.items.filter(isField) : undefined;

/** Returns all fields of a card, both in slots and in a list. */
export const fieldsOf = (template: object): readonly LayoutField[] => [
  ...Object.values(template).filter(isField),
  ...(listedFields(template) ?? []),
];

/**
 * Creates a field without values. It inherits from the layout's field, which is frozen because all records of a list
 * share it. Only the properties that a record can change are its own.
 */
function makeField(layoutField: LayoutField): LayoutField {
  const ownProperty = (value: LayoutField['icon']) => ({ value, writable: true, enumerable: true });
  return Object.create(Object.freeze(layoutField), {
    icon: ownProperty(layoutField.icon),
    type: ownProperty(layoutField.type),
  });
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

/** Fills fields with values. Those that show related records are only prepared, because the records arrive later. */
export function fillFields(fields: readonly LayoutField[], source: FieldSource): void {
  for (const field of fields) {
    if (field.isM2MRelatedObjectField) prepareRelatedField(field, source.values);
    else fillField(field, source);
  }
}

/**
 * Returns the field that labels the card. For tasks, that's the subject, whichever slot shows it. Child items of tasks
 * also have the object type "tasks" here.
 */
function titleOf({ primaryItem, secondaryItem }: TemplateItem, objectType: string): LayoutField | undefined {
  const isSecond =
    objectType === Constants.REPORT_CONFIG_RESOURCE_NAME ||
    (objectType === 'tasks' && secondaryItem?.name === 'Subject');
  return isSecond ? secondaryItem : primaryItem;
}

/** Sets the card's label for screen readers. */
export function nameItem(item: TemplateItem, objectType: string): void {
  const text = titleOf(item, objectType)?.value?.peek();
  const name = isEmpty(text) ? item.itemKey?.ariaLabel?.peek() : text;
  if (!isEmpty(name)) item.ariaLabel = write(item.ariaLabel, name);
}

/** Fills all fields of a card, and sets its label. */
export function fillItem(item: TemplateItem, source: FieldSource): void {
  const { itemKey } = item;
  fillFields(fieldsOf(item), source);
  if (itemKey) fillKey(itemKey, source.values);
  nameItem(item, source.objectType);
}

export const isTemplateItem = (value: unknown): value is TemplateItem => isValues(value) && 'syncStatus' in value;

export const keyOf = (item: TemplateItem): string => String(item.itemKey?.value?.peek() ?? '');

/** Replaces the items of a displayed list if they have changed. Those that stay keep their elements on the page. */
export function replaceItems<Item>(items: ObservableArray<Item>, next: readonly Item[]): void {
  const current = items.peek();
  if (current.length !== next.length || next.some((item, at) => item !== current[at])) items.value = next;
}
