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
  /** Most important action first. It's at the end of the header, where the thumb reaches it. */
  readonly buttons: readonly HeaderAction[];
  /** Actions that don't fit into the header. */
  readonly menu: readonly HeaderAction[];
}

/** Decides which actions are in the header and which are in its menu. Reserves a place for the language selection. */
export function placeHeaderActions(settings: ActionSettings): PlacedActions {
  const offered: readonly (readonly [HeaderAction, boolean])[] = [
    ['end-conversation', settings.enableEndConversation],
    ['collapse', !settings.embedded],
    ['tts', settings.enableBotAudioResponse],
    ['clear', settings.enableClearMessage],
  ];
  const actions = offered.filter(([, isOffered]) => isOffered).map(([name]) => name);
  const count = actions.length + (settings.multiLangChat ? 1 : 0);
  const buttonCount = settings.enableHeaderActionCollapse ? (count > 2 ? 1 : 2) : actions.length;
  return { buttons: actions.slice(0, buttonCount), menu: actions.slice(buttonCount) };
}
