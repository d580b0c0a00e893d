import { isObject } from '../runtime/isObject.ts';
import { DocumentStoreRegistry } from '../stores/documentStoreRegistry.ts';
import type { JsonStore } from '../stores/keyedStore.ts';
import type { ApplicationDefinition } from './applicationDefinition.ts';
import { toJson } from './jsonDocuments.ts';

const currentKey = 'appDefinition';
const previousKey = 'appDefinition_prev';
const badKey = 'appDefinition_bad';
const description = { type: 'application/json' };

const isText = (value: unknown) => typeof value === 'string';

/** Returns what a document lacks to be an application definition. Undefined if it is one. */
export function findFormatFault(value: unknown): string | undefined {
  if (!isObject(value)) return 'it is not a JSON object';
  const { applicationId, applicationVersion, typeLib } = value;
  if (!isText(applicationId)) return '"applicationId" must be a text';
  if (!isText(applicationVersion) || !applicationVersion) return '"applicationVersion" must be a text';
  if (!isObject(typeLib)) return '"typeLib" must be an object';
  if (!isObject(typeLib.resources)) return '"typeLib.resources" must be an object';
  if (!Array.isArray(typeLib.types) || typeLib.types.length === 0) return '"typeLib.types" must be a list with types';
  return undefined;
}

export const isApplicationDefinition = (value: unknown): value is ApplicationDefinition =>
  findFormatFault(value) === undefined;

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
  (await read(currentKey)) ?? read(previousKey);

/** Returns the definition that the current one has replaced. */
export const readPreviousDefinition = (): Promise<ApplicationDefinition | undefined> => read(previousKey);

/** Keeps the replaced definition, so that `revertDefinition` can restore it. */
export async function saveDefinition(definition: ApplicationDefinition): Promise<void> {
  const [store, replaced] = await Promise.all([getStore(), read(currentKey)]);
  // If the same version is saved again, the previous one stays. Otherwise, going back would restore the same version.
  if (replaced && replaced.applicationVersion !== definition.applicationVersion) {
    await store.upsert(previousKey, description, toJson(replaced));
  }
  await store.upsert(currentKey, description, toJson(definition));
}

/** Replaces the current definition with the previous one. If there is none, uses the result of `getFallback`. */
export async function revertDefinition(
  usedDefinition: ApplicationDefinition | undefined,
  getFallback: () => Promise<ApplicationDefinition | undefined>,
): Promise<{ readonly restored: ApplicationDefinition; readonly rejected: ApplicationDefinition | undefined }> {
  const [store, previousDefinition, stored] = await Promise.all([getStore(), read(previousKey), read(currentKey)]);
  const rejected = stored ?? usedDefinition;
  // If the definition was already reverted, the previous definition is the same as the current one.
  const hasPrevious = previousDefinition && previousDefinition.applicationVersion !== rejected?.applicationVersion;
  const restored = hasPrevious ? previousDefinition : await getFallback();
  if (!restored) throw new Error('There is no other application definition');
  await Promise.all([
    store.upsert(currentKey, description, toJson(restored)),
    rejected && store.upsert(badKey, description, toJson(rejected)),
  ]);
  return { restored, rejected };
}
