import { mergeSettings } from '../sdk/mergeSettings.ts';
import type { ChatSettings } from '../sdk/settings.ts';
import { DOMUtil } from './dom/domUtil.ts';

/** Creates a `DOMUtil` for a page whose content security policy blocks content from all other hosts. */
export const createTestUtil = (settings: Partial<ChatSettings> = {}): DOMUtil =>
  new DOMUtil(mergeSettings({ URI: 'chat.example', contentHosts: [], ...settings }, ['en']));
