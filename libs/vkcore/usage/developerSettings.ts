import type { Json } from 'platform';
import { isObject } from '../runtime/isObject.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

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
