import { objectTypes } from './objects/index.ts';

/** An attribute that repeats the name of another record, whose key stands in `key`. */
export interface RelatedName {
  readonly resource: string;
  /** The collection whose items have the two. */
  readonly child?: string;
  readonly key: string;
  readonly name: string;
  readonly of: { readonly resource: string; readonly key: string; readonly name: string };
}

export const relatedNames = (): readonly RelatedName[] =>
  objectTypes.flatMap(({ resource, related }) =>
    related.flatMap(({ name: other, sourceKey, targetKey, title }) => {
      if (!title) return [];
      const [key = '', child] = sourceKey.split('.').reverse();
      const of = { resource: other, key: targetKey, name: title[1] };
      return { resource: resource.name, ...(child && { child }), key, name: title[0], of };
    }),
  );
