import type { MergedSettings } from '../../sdk/settings.ts';

export type HeaderAction = 'end-conversation' | 'collapse' | 'tts' | 'clear';

type ActionSettings = Pick<
  MergedSettings,
  | 'embedded'
  | 'enableBotAudioResponse'
  | 'enableClearMessage'
  | 'enableEndConversation'
  | 'enableHeaderActionCollapse'
  | 'multiLangChat'
>;

export interface PlacedActions {
  /** The most important one first. It stands at the end of the header, where the thumb finds it. */
  readonly buttons: readonly HeaderAction[];
  /** Those for which the header has no room. */
  readonly menu: readonly HeaderAction[];
}

/** Which actions the header offers, and where. The choice of a language takes a place, too. */
export function placeHeaderActions(settings: ActionSettings): PlacedActions {
  const offered: readonly (readonly [HeaderAction, boolean])[] = [
    ['end-conversation', settings.enableEndConversation],
    ['collapse', !settings.embedded],
    ['tts', settings.enableBotAudioResponse],
    ['clear', settings.enableClearMessage],
  ];
  const actions = offered.filter(([, isOffered]) => isOffered).map(([name]) => name);
  const count = actions.length + (settings.multiLangChat ? 1 : 0);
  const room = settings.enableHeaderActionCollapse ? (count > 2 ? 1 : 2) : actions.length;
  return { buttons: actions.slice(0, room), menu: actions.slice(room) };
}
