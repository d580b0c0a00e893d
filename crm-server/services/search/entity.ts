/*
 * Presents a resource to the search as named fields over records, for one user. An `Entity` is
 * built for a request: its constructor binds the user's view, favorites and ownership, so
 * instances must not be shared between users. Callers take records from `all` and read them
 * through the `valuesOf` of a field, which returns a list so that absent, single and child values
 * are handled alike.
 */
import { canRead } from '../../present.ts';
import type { Records } from '../../records.ts';
import { isRelevantTo, ownRecords, viewOfUser } from '../../relevance.ts';
import { type CrmRequest, isJsonObject, type Json, type JsonObject, Refusal } from '../../route.ts';
import type { State } from '../../state.ts';
import { userOf } from '../signedInUser.ts';
import type { EntitySeed, FieldSeed } from './entitySeed.ts';

export interface Field extends Omit<FieldSeed, 'attribute'> {
  /** Undefined for fields that the service itself calculates. */
  readonly attribute?: string;
  /** Returns several values for an attribute of a child collection, and none if the record has no value. */
  valuesOf(record: JsonObject): readonly Json[];
}

function getValuesAt(value: Json | undefined, path: readonly string[]): readonly Json[] {
  // An array doesn't consume a part of the path, so the rest is looked up in its items: `Done` in
  // `[{ Done: true }]` gives `[true]`.
  if (Array.isArray(value)) return value.flatMap((item) => getValuesAt(item, path));
  const [name, ...remainingPath] = path;
  // Null and empty text count as no value, whereas 0 and false are values. "$npr" and the omission
  // of empty fields depend on this.
  if (name === undefined) return value === undefined || value === null || value === '' ? [] : [value];
  return isJsonObject(value) && Object.hasOwn(value, name) ? getValuesAt(value[name], remainingPath) : [];
}

function toField(seed: FieldSeed): Field {
  const path = seed.attribute.split('.');
  return { ...seed, valuesOf: (record) => getValuesAt(record, path) };
}

const booleanField = (name: string, label: string, isTrueFor: (record: JsonObject) => boolean): Field => ({
  name,
  label,
  kind: 'Boolean',
  // Returns false instead of nothing, so these fields are never missing and can be searched for
  // either value.
  valuesOf: (record) => [isTrueFor(record)],
});

/** The current records of a resource, as the search service shows them to one user. */
export class Entity {
  readonly records: Records;
  readonly fields: ReadonlyMap<string, Field>;
  readonly #toView: (record: JsonObject) => JsonObject;

  constructor(
    readonly seed: EntitySeed,
    private readonly request: CrmRequest,
    state: State,
  ) {
    const records = state.resources.get(seed.resource);
    // An ordinary error and not a `Refusal`, because the seed contradicts itself and the caller
    // can't correct that.
    if (!records) throw new Error(`The entity ${seed.name} has no resource ${seed.resource}`);
    this.records = records;
    this.#toView = viewOfUser(request);
    const user = userOf(request);
    const favorites = state.favorites.get(user.name);
    // Favorites are stored as the resource and key, such as "deals/1". A user without favorites
    // gets false.
    const isFavorite = (record: JsonObject) => favorites?.has(`${seed.resource}/${record[records.keyName]}`) ?? false;
    const fields = [...seed.fields.map(toField), booleanField('_userFavorite', 'Favorite', isFavorite)];
    const { owner } = seed;
    if (owner) {
      const isRelevant = isRelevantTo(request, (record) => record[owner]);
      fields.push(booleanField('_userRelevantItems', 'Mine', isRelevant), {
        name: 'RecordSet',
        attribute: 'RecordSet',
        label: 'Record set',
        kind: 'String',
        valuesOf: (record) => (isRelevant(record) ? [ownRecords, `CRV_${ownRecords}`] : []),
      });
    }
    this.fields = new Map(fields.map((field) => [field.name, field]));
  }

  /** All records, as the user sees them. */
  get all(): readonly JsonObject[] {
    // Builds the views anew on each access, so callers should keep the result if they need it
    // repeatedly.
    return this.records.all.map(this.#toView);
  }

  static named(name: Json | undefined, request: CrmRequest, state: State): Entity {
    const seed = state.searchEntities.find((entity) => entity.name === name);
    if (!seed) throw new Refusal(404, `There is no entity ${JSON.stringify(name)}`);
    return new Entity(seed, request, state);
  }

  /** Returns the child items that the user may read. */
  itemsOf(record: JsonObject, child: string): readonly JsonObject[] {
    return this.records.getItems(record, child).filter(canRead(this.request));
  }

  /** Also finds attributes of child collections, which `fields` doesn't contain. */
  field(name: Json | undefined): Field {
    const text = String(name);
    const field = this.fields.get(text);
    if (field) return field;
    const [child = '', attribute] = text.split('.');
    // `Object.hasOwn` keeps inherited names such as "constructor" from passing as child
    // collections.
    if (attribute && Object.hasOwn(this.records.children, child)) {
      const field = toField({ name: text, attribute: text, kind: 'String', label: attribute });
      // Replaces the child collection with the items that the user may read before the path is
      // followed. Reading from the record directly would let criteria match hidden items.
      return { ...field, valuesOf: (record) => field.valuesOf({ [child]: this.itemsOf(record, child) }) };
    }
    throw new Refusal(400, `${this.seed.name} has no field "${text}"`);
  }
}
