import { SDK_VERSION } from '../constants.ts';
import { report } from '../core/report.ts';
import type { WebCore } from '../core/webCore.ts';
import type { MergedSettings } from '../sdk/settings.ts';
import type { Conversation } from './conversation.ts';
import type { LanguageSelection } from './language.ts';

export interface InitialParts {
  readonly core: WebCore;
  readonly conversation: Pick<Conversation, 'selectLanguage' | 'send'>;
  readonly language: Pick<LanguageSelection, 'preferred'>;
  readonly settings: MergedSettings;
}

/** Sends the user's language and profile, and the host's hidden message, when the user opens the chat window. */
export class InitialMessages {
  #areSent = false;

  constructor(private readonly parts: InitialParts) {}

  /** Call this when the window opens, and for each new connection while it's open. */
  async send(): Promise<void> {
    const { core, conversation, language, settings } = this.parts;
    if (!core.isConnected()) return;
    const { preferred } = language;
    if (preferred !== undefined) conversation.selectLanguage(preferred);
    if (this.#areSent) return;
    this.#areSent = true;
    try {
      const { initUserProfile: profile, initUserHiddenMessage: message } = settings;
      if (profile) await core.updateUser({ profile }, { sdkMetadata: { version: SDK_VERSION } });
      if (message) await conversation.send(message, { hidden: true, delegate: false });
    } catch (error) {
      this.#areSent = false;
      report('Failed to send the initial messages:', error);
    }
  }
}
