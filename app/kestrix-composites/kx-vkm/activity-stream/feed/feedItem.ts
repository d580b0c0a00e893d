import { isEmpty, isValues, type Values } from '../../../../templates/record.ts';

/** A past or pending activity, as the feeds service returns it. Any member may be missing. */
export interface FeedItem {
  readonly object: Values;
  readonly [member: string]: unknown;
}

export const isFeedItem = (item: unknown): item is FeedItem => isValues(item) && isValues(item.object);

export const toText = (value: unknown): string => (isEmpty(value) ? '' : String(value));

const listOf = (value: unknown): readonly Values[] => (Array.isArray(value) ? value.filter(isValues) : []);

export const contextOf = (item: FeedItem): Values => {
  const context = item['vtlx:extracontext'];
  return isValues(context) ? context : {};
};

/** Attributes of the item's object, by name. */
export class Payload {
  readonly #attributes: ReadonlyMap<unknown, Values>;

  constructor({ object }: FeedItem) {
    this.#attributes = new Map(listOf(object.payloadAttributes).map((attribute) => [attribute.name, attribute]));
  }

  has(name: string): boolean {
    return this.#attributes.has(name);
  }

  /** Returns an attribute's value. `kind` is the member that contains it, such as "valueClob". */
  read(name: string, kind = 'valueString'): string {
    return toText(this.#attributes.get(name)?.[kind]);
  }

  labelOf(name: string): string {
    return this.read(name, 'label');
  }

  recipients(name: string): readonly Values[] {
    return listOf(this.#attributes.get(name)?.valueRecipientArray);
  }
}

/** Members of a changed attribute that may contain its new value, in order of preference. */
const newValueMembers = [
  'localizedValue',
  'valueString',
  'valueLong',
  'valueDouble',
  'valueDateTime',
  'valueDate',
  'valueClob',
];

/** Returns the changed attributes of a record, with their labels. The new value is empty if it can't be shown. */
export function readChanges({ object }: FeedItem): readonly { readonly label: string; readonly value: string }[] {
  return listOf(object.changedAttributes)
    .filter(({ label, show }) => label !== '@context' && (show === undefined || show === true))
    .map((attribute) => ({
      label: toText(attribute.label),
      value: toText(newValueMembers.map((kind) => attribute[kind]).find(Boolean)),
    }));
}
