import { objectTypes } from './objects/index.ts';

/** Attribute that contains a value of another record, such as its name. `key` is the attribute with that record's key. */
export interface CopiedValue {
  readonly resource: string;
  /** Child collection that contains both attributes. Undefined if they are in the record itself. */
  readonly child?: string;
  readonly key: string;
  readonly name: string;
  readonly target: { readonly resource: string; readonly key: string; readonly name: string };
}

function copy(resource: string, sourceKey: string, name: string, target: CopiedValue['target']): CopiedValue {
  const [key = '', child] = sourceKey.split('.').reverse();
  return { resource, ...(child && { child }), key, name, target };
}

const contact = (name: string) => ({ resource: 'contacts', key: 'PartyId', name });
/** Values that the notes of a call copy from the call. */
const callValues = ['AccountPartyId', 'AccountPartyUniqueName', 'ContactPartyId', 'ContactPartyUniqueName'];
const position = { resource: 'accounts', key: 'PartyId', name: 'GeoLocation' };

/** Returns the names of related records, and all other values that the server copies between records. */
export const copiedValues = (): readonly CopiedValue[] => [
  ...objectTypes
    // All other types are views of the same records.
    .filter(({ name, resource }) => name === resource.name)
    .flatMap(({ resource, related }) =>
      related.flatMap(({ name, sourceKey, targetKey, title, also = [] }) =>
        (title ? [title, ...also] : also).map(([here, there]) =>
          copy(resource.name, sourceKey, here, { resource: name, key: targetKey, name: there }),
        ),
      ),
    ),
  copy('activities', 'CallReportId', 'CallReportName', { resource: 'activities', key: 'ActivityId', name: 'Subject' }),
  copy('leads', 'PrimaryContactId', 'ContactDoNotContactFlag', contact('DoNotContactFlag')),
  ...callValues.map((name) =>
    copy('wrapUps', 'InteractionId', name, { resource: 'interactions', key: 'InteractionId', name }),
  ),
  copy('contacts', 'AccountPartyId', 'GeoLocation', position),
  copy('leads', 'CustomerId', 'GeoLocation', position),
  copy('opportunities', 'TargetPartyId', 'GeoLocation', position),
];
