import { isObject } from '../runtime/isObject.ts';
import { DocumentStoreRegistry } from '../stores/documentStoreRegistry.ts';
import type { JsonStore } from '../stores/keyedStore.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';
import { toJson } from './jsonDocuments.ts';

const current = 'appDefinition';
const previous = 'appDefinition_prev';
const bad = 'appDefinition_bad';
const description = { type: 'application/json' };

const isText = (value: unknown) => typeof value === 'string';

export function isApplicationDefinition(value: unknown): value is ApplicationDefinition {
  if (!isObject(value) || !isObject(value.typeLib) || !isObject(value.typeLib.resources)) return false;
  if (!Array.isArray(value.typeLib.types) || value.typeLib.types.length === 0) return false;
  return Boolean(value.applicationVersion) && [value.applicationId, value.applicationVersion].every(isText);
}

async function getStore(): Promise<JsonStore> {
  const store = await DocumentStoreRegistry.getAppDefinitionStore();
  if (!store) throw new Error('There is no store for application definitions');
  return store;
}

async function read(key: string): Promise<ApplicationDefinition | undefined> {
  const document = await (await DocumentStoreRegistry.getAppDefinitionStore())?.findByKey(key);
  return isApplicationDefinition(document) ? document : undefined;
}

/** Returns the stored definition, or the previous one if it can't be used. */
export const readDefinition = async (): Promise<ApplicationDefinition | undefined> =>
  (await read(current)) ?? read(previous);

/** Keeps the replaced definition, so that `revertDefinition` can restore it. */
export async function saveDefinition(definition: ApplicationDefinition): Promise<void> {
  const [store, replaced] = await Promise.all([getStore(), read(current)]);
  // If the same version is saved again, the previous one stays. Otherwise, going back would restore the same version.
  if (replaced && replaced.applicationVersion !== definition.applicationVersion) {
    await store.upsert(previous, description, toJson(replaced));
  }
  await store.upsert(current, description, toJson(definition));
}

/** Replaces the current definition with the previous one, or with `otherwise` if there is none. */
export async function revertDefinition(
  inUse: ApplicationDefinition | undefined,
  otherwise: () => Promise<ApplicationDefinition | undefined>,
): Promise<{ readonly restored: ApplicationDefinition; readonly givenUp: ApplicationDefinition | undefined }> {
  const [store, before, stored] = await Promise.all([getStore(), read(previous), read(current)]);
  const givenUp = stored ?? inUse;
  // After going back once, the previous definition is the current one.
  const isOther = before && before.applicationVersion !== givenUp?.applicationVersion;
  const restored = isOther ? before : await otherwise();
  if (!restored) throw new Error('There is no other application definition');
  await Promise.all([
    store.upsert(current, description, toJson(restored)),
    givenUp && store.upsert(bad, description, toJson(givenUp)),
  ]);
  return { restored, givenUp };
}
