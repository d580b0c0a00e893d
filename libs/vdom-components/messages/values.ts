import { getLocale } from '../utils/getLocale.ts';
import { Logger } from '../utils/logger.ts';
import { playAudioFromURL, playDefaultNotificationSound } from '../utils/sounds.ts';
import { isSeverity, type Severity } from './severity.ts';

/** "inline" is below the field that the message belongs to, "banner" is across the page. */
export type MessageVariant = 'banner' | 'inline';

const timestampPattern =
  /^(-?([1-9]\d{3,}|0\d{3}))-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])T([01]\d|2[0-3]):[0-5]\d:[0-5]\d(\.\d+)?Z?$/;

/** Whether a part of a message can be shown. */
export function isValidValueForProp(value: unknown, kind: 'string' | 'severity' | 'timestamp' = 'string'): boolean {
  if (kind === 'severity') return isSeverity(value);
  if (typeof value !== 'string') return false;
  return kind === 'timestamp' ? timestampPattern.test(value) : value.trim() !== '';
}

const timeFormat = { hour: '2-digit', minute: '2-digit', hour12: true } as const;
const dateTimeFormat = { day: '2-digit', month: '2-digit', year: '2-digit', ...timeFormat } as const;

const dayOf = (date: Date) => date.toISOString().split('T')[0];

/** Formats the time of a message, with the date unless it's today. The text must be a valid timestamp. */
export function formatTimestamp(text: string): string {
  const date = new Date(text);
  const isToday = dayOf(date) === dayOf(new Date());
  return new Intl.DateTimeFormat(getLocale(), isToday ? timeFormat : dateTimeFormat).format(date);
}

export const isSeverityIconNeeded = (severity: unknown): severity is Exclude<Severity, 'none'> =>
  isSeverity(severity) && severity !== 'none';

export const severityBasedStyleClass = (severity: unknown, variant: MessageVariant): string =>
  isSeverityIconNeeded(severity) ? `kx-c-message${variant}-${severity}` : '';

export function throwError(text: string, component = 'common'): never {
  throw new Error(`Kestrix Message(${component}) - ${text}`);
}

interface Keyed {
  readonly key: unknown;
}

/** Returns the application's template for a message, if there is one. Throws if the template's name is unknown. */
export function getRenderer<Message extends Keyed, Renderer>(
  message: Message,
  selector: string | ((message: Message) => string | undefined) | undefined,
  renderers: Readonly<Record<string, Renderer>> | undefined,
  component?: string,
): Renderer | undefined {
  if (!selector || !renderers) return undefined;
  const name = typeof selector === 'function' ? selector(message) : selector;
  if (!name) return undefined;
  const renderer = Object.hasOwn(renderers, name) ? renderers[name] : undefined;
  return (
    renderer ?? throwError(`${name} is not a valid template name for the message with key=${message.key}`, component)
  );
}

const warn = (text: string) => Logger.warn(`Kestrix Message(common): ${text}`);

/**
 * Plays the sound at a URL, or the usual one for "default". Never rejects, since the message matters even without its
 * sound.
 */
export async function playSound(sound: string): Promise<void> {
  if (sound === 'none') return;
  try {
    await (sound === 'default' ? playDefaultNotificationSound() : playAudioFromURL(sound));
  } catch (error) {
    const what = sound === 'default' ? 'default sound' : `audio from the url ${sound}`;
    warn(`Failed to play the ${what}. ${error}.`);
  }
}
