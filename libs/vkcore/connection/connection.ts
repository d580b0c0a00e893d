import { Constants } from '../constants/index.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

export const IConnectionAuthType = { Basic: 0, SSO: 1 } as const;

export type IConnectionAuthType = (typeof IConnectionAuthType)[keyof typeof IConnectionAuthType];

export interface Server {
  readonly host: string;
  readonly port: string;
}

/** The server that the user is signed in to. */
export interface Connection extends Server {
  readonly authType: IConnectionAuthType;
}

/**
 * Parses a server as users type it: with or without "https://", a port or a path. `port` applies if the text has none.
 */
export function parseServer(text: string, port: string = Constants.DEFAULT_PORT): Server {
  const address = `https://${text.trim().replace(/^[a-z]+:\/\//i, '')}`;
  if (!URL.canParse(address)) return { host: text, port };
  const { hostname, port: ownPort } = new URL(address);
  return { host: hostname, port: ownPort || port };
}

const defaultPorts: Readonly<Record<string, string>> = { 'https:': '443', 'http:': '80' };

/** Whether requests to this host stay on the device. */
export const isLoopback = (hostname: string): boolean => ['localhost', '127.0.0.1', '[::1]'].includes(hostname);

/** Whether an address belongs to exactly this server, and requests to it are encrypted or stay on the device. */
export function isAddressOf({ host, port }: Server, address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname, port: ownPort } = new URL(address);
  const isPrivate = protocol === 'https:' || (protocol === 'http:' && isLoopback(hostname));
  return isPrivate && hostname === host && (ownPort || defaultPorts[protocol]) === port;
}

export function currentConnection(): Connection {
  const session = WebStoreFactory.getSessionStore();
  return {
    ...parseServer(String(session.get(Constants.HOST_KEY)), String(session.get(Constants.PORT_KEY)) || undefined),
    authType: session.get(Constants.SSO_ENABLED_KEY) === true ? IConnectionAuthType.SSO : IConnectionAuthType.Basic,
  };
}
