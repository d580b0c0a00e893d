import type { Json } from 'platform';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

const isObject = (value: Json | undefined): value is { readonly [key: string]: Json | undefined } =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** What the developer settings of the settings screen say. */
export function developerSetting(name: string): Json | undefined {
  const settings = WebStoreFactory.getLocalStore().get('dev_settings');
  return isObject(settings) ? settings[name] : undefined;
}

/** Milliseconds between two uploads, where the developer settings choose them. */
export function developerSyncInterval(): number | undefined {
  const interval = developerSetting('syncLogTimeInterval');
  return isObject(interval) && typeof interval.value === 'number' ? interval.value : undefined;
}
