import { copyInto } from '../collectionUtils.ts';
import { isPlainRecord } from '../plainRecord.ts';
import { deepFreeze } from './deepFreeze.ts';

/** What the metadata of a property tells about the value that it has when nobody sets it. */
export interface DefaultMetadata {
  /** Written here on first use, where only the properties inside have defaults. */
  value?: unknown;
  readonly properties?: DefaultsMetadata;
}

export type DefaultsMetadata = Readonly<Record<string, DefaultMetadata>>;

/** Frozen, a default may be shared by all elements; otherwise it is a copy, free to change. */
export function getDefaultValue(metadata: DefaultMetadata, freeze = false): unknown {
  if (metadata.value === undefined && metadata.properties) {
    const members = getDefaultValues(metadata.properties);
    if (members) metadata.value = members;
  }
  const { value } = metadata;
  if (freeze) return deepFreeze(value);
  if (Array.isArray(value)) return [...value];
  return isPlainRecord(value) ? copyInto({}, value, null, true) : value;
}

/** The defaults of all properties that have one. Undefined when none has. */
export function getDefaultValues(properties: DefaultsMetadata, freeze = false): Record<string, unknown> | undefined {
  const defaults = Object.entries(properties)
    .map(([name, metadata]) => [name, getDefaultValue(metadata, freeze)] as const)
    .filter(([, value]) => value !== undefined);
  return defaults.length > 0 ? Object.fromEntries(defaults) : undefined;
}
