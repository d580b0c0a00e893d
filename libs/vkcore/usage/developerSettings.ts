import type { Json } from 'platform';
import { isObject } from '../runtime/isObject.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Returns a value from the developer settings. */
export function developerSetting(name: string): Json | undefined {
  const settings = WebStoreFactory.getLocalStore().get('dev_settings');
  return isObject(settings) ? settings[name] : undefined;
}

/** Milliseconds between two uploads. Undefined if the developer settings don't define it. */
export function developerSyncInterval(): number | undefined {
  const interval = developerSetting('syncLogTimeInterval');
  return isObject(interval) && typeof interval.value === 'number' ? interval.value : undefined;
}
