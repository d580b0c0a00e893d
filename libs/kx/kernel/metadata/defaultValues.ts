import { copyInto } from '../collectionUtils.ts';
import { isPlainRecord } from '../plainRecord.ts';
import { deepFreeze } from './deepFreeze.ts';

/** Part of a property's metadata that defines its default. */
export interface DefaultMetadata {
  /** The default. If only nested properties have defaults, it is collected from them on first use and stored here. */
  value?: unknown;
  readonly properties?: DefaultsMetadata;
}

export type DefaultsMetadata = Readonly<Record<string, DefaultMetadata>>;

/** Returns the default of a property: frozen, so that all elements can share it, or as a copy that can be modified. */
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

/** Returns the defaults of all properties that have one. Undefined if none has. */
export function getDefaultValues(properties: DefaultsMetadata, freeze = false): Record<string, unknown> | undefined {
  const defaults = Object.entries(properties)
    .map(([name, metadata]) => [name, getDefaultValue(metadata, freeze)] as const)
    .filter(([, value]) => value !== undefined);
  return defaults.length > 0 ? Object.fromEntries(defaults) : undefined;
}
