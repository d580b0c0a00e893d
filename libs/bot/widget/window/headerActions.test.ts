/*
 * Checks `placeHeaderActions` with a table of settings, each merged over the defaults, and the
 * expected buttons and menu in their exact order.
 */
import { expect, it } from 'vitest';
import { defaultSettings } from '../../sdk/defaultSettings.ts';
import type { MergedSettings } from '../../sdk/settings.ts';
import { placeHeaderActions } from './headerActions.ts';

const allActions = { enableBotAudioResponse: true, enableClearMessage: true };

// The language selection counts as one place: two actions and the languages make three, more than
// two, so one button remains and 'collapse' moves to the menu.
it.each<[string, Partial<MergedSettings>, readonly string[], readonly string[]]>([
  ['two actions', {}, ['end-conversation', 'collapse'], []],
  ['a choice of languages', { multiLangChat: {} }, ['end-conversation'], ['collapse']],
  ['all actions', allActions, ['end-conversation'], ['collapse', 'tts', 'clear']],
  [
    'no menu',
    { ...allActions, enableHeaderActionCollapse: false },
    ['end-conversation', 'collapse', 'tts', 'clear'],
    [],
  ],
  ['an embedded window', { ...allActions, embedded: true, enableEndConversation: false }, ['tts', 'clear'], []],
])('distributes the actions between header and menu: %s', (_, settings, buttons, menu) => {
  expect(placeHeaderActions({ ...defaultSettings, ...settings })).toEqual({ buttons, menu });
});
