/*
 * Determines the device's position once and sends it to the assistant as a location message. The
 * window shows the locating state only during the lookup. A failed lookup ends in a notice and a
 * failed send in a report, so neither of them rejects the returned promise.
 */
import type { Geolocation } from 'platform';
import type { ChatLocation } from '../core/messages.ts';
import { findPosition } from '../core/position.ts';
import { report } from '../core/report.ts';
import type { Conversation } from './conversation.ts';
import type { LanguageSelection } from './language.ts';
import type { ConversationRenderer } from './renderer.ts';

export interface LocationParts {
  readonly conversation: Pick<Conversation, 'send'>;
  readonly geolocation: Geolocation;
  readonly language: Pick<LanguageSelection, 'strings'>;
  readonly renderer: ConversationRenderer;
}

const notices = new Map<unknown, 'requestLocationDeniedUnavailable' | 'requestLocationDeniedTimeout'>([
  ['LocationNotAvailable', 'requestLocationDeniedUnavailable'],
  ['LocationTimeout', 'requestLocationDeniedTimeout'],
]);

/** Sends the user's location, or shows why it can't be determined. */
export async function shareLocation({ conversation, geolocation, language, renderer }: LocationParts): Promise<void> {
  renderer.setLocating(true);
  let location: ChatLocation;
  try {
    location = await findPosition(geolocation);
  } catch (error) {
    // A thrown value that isn't an `Error` gives undefined. Like any reason without an entry in
    // `notices`, it leads to the permission notice.
    const reason = error instanceof Error ? error.message : undefined;
    renderer.showNotice(language.strings[notices.get(reason) ?? 'requestLocationDeniedPermission']);
    return;
  } finally {
    // This also runs after the `return` above, so the state is reset whether or not a location is
    // sent.
    renderer.setLocating(false);
  }
  await conversation.send({ type: 'location', location }).catch((error: unknown) => {
    report('Failed to send the location:', error);
  });
}
