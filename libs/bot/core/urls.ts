/**
 * Builds the server's URLs for sockets, long polling and other requests. The two specific builders
 * choose a scheme and a path, and `buildURL` adds the encoded query.
 */
export interface ChatParameters {
  readonly channelId: string;
  readonly userId: string;
}

type Scheme = 'ws://' | 'wss://' | 'http://' | 'https://';

const socketPath = '/chat/v1/socket';
const longPollPath = '/chat/v1/messages';

/** Omits parameters without a value. */
export function buildURL(
  scheme: Scheme,
  host: string,
  parameters: Readonly<Record<string, string | undefined>>,
  path: string,
): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(parameters)) if (value) query.set(name, value);
  // Trailing slashes of the host are dropped because the path brings its own: "assistant.test//"
  // and "/chat/v1/socket" give "assistant.test/chat/v1/socket".
  return `${scheme}${host.replace(/\/+$/, '')}${path}?${query}`;
}

export const getWebSocketURL = (
  host: string,
  { channelId, userId }: ChatParameters,
  isTLS: boolean,
  channel?: string,
): string => buildURL(isTLS ? 'wss://' : 'ws://', host, { channelId, userId, channel }, socketPath);

export const getLongPollURL = (host: string, { channelId, userId }: ChatParameters, isTLS: boolean): string =>
  buildURL(isTLS ? 'https://' : 'http://', host, { channelId, userId }, longPollPath);
