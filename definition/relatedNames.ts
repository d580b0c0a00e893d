import { objectTypes } from './objects/index.ts';

/** Attribute that contains the name of another record. `key` is the attribute with that record's key. */
export interface RelatedName {
  readonly resource: string;
  /** Child collection that contains both attributes. Undefined if they are in the record itself. */
  readonly child?: string;
  readonly key: string;
  readonly name: string;
  readonly target: { readonly resource: string; readonly key: string; readonly name: string };
}

export const relatedNames = (): readonly RelatedName[] =>
  objectTypes.flatMap(({ resource, related }) =>
    related.flatMap(({ name: otherType, sourceKey, targetKey, title }) => {
      if (!title) return [];
      const [key = '', child] = sourceKey.split('.').reverse();
      const target = { resource: otherType, key: targetKey, name: title[1] };
      return { resource: resource.name, ...(child && { child }), key, name: title[0], target };
    }),
  );
