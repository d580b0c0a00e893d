import type { IncomingHttpHeaders, OutgoingHttpHeaders } from 'node:http';
import { dataHeaders } from './contentPolicy.ts';
import { leadsUpwards } from './paths.ts';

/** Headers that describe a single connection, not the forwarded content. */
const connectionHeaders = [
  'connection',
  'expect',
  'keep-alive',
  'proxy-authenticate',
  'proxy-authorization',
  'proxy-connection',
  'te',
  'trailer',
  'transfer-encoding',
  'upgrade',
];

/** Headers that tell a host about the calling page. Phones send none of them. */
const pageHeaders = /^(origin|referer|sec-.*|forwarded|x-forwarded-.*)$/;

/**
 * Headers that are about the host's own origin. Through the gateway, they would affect the app's origin instead:
 * "clear-site-data" would delete its databases, and a challenge would open the browser's own dialog on top of it.
 */
const originHeaders =
  /^(access-control-.*|alt-svc|clear-site-data|content-security-policy.*|cross-origin-.*|nel|origin-agent-cluster|permissions-policy|refresh|report-to|reporting-endpoints|service-worker-allowed|strict-transport-security|www-authenticate|x-frame-options)$/;

/** Prefix for the cookies of listed hosts, so that no other cookie of this origin is sent to them. */
const cookieMark = 'gateway.';

function withoutConnectionHeaders(headers: IncomingHttpHeaders): OutgoingHttpHeaders {
  const listedHeaders = (headers.connection ?? '').split(',').map((name) => name.trim().toLowerCase());
  const dropped = new Set([...connectionHeaders, ...listedHeaders]);
  // Without its length, a body would be taken for the next request on the connection.
  dropped.delete('content-length');
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !dropped.has(name)));
}

/** Returns the headers of a request that the host gets. */
export function headersForHost(headers: IncomingHttpHeaders, host: string): OutgoingHttpHeaders {
  const hostHeaders = Object.fromEntries(
    Object.entries(withoutConnectionHeaders(headers)).filter(([name]) => !pageHeaders.test(name)),
  );
  const cookies = (headers.cookie ?? '')
    .split(/; */)
    .filter((cookie) => cookie.startsWith(cookieMark))
    .map((cookie) => cookie.slice(cookieMark.length));
  hostHeaders.host = host;
  hostHeaders['x-forwarded-proto'] = 'https';
  // Bodies without a length can be encoded in several ways. All hosts read "chunked" in the same way.
  if (headers['transfer-encoding']) {
    hostHeaders['transfer-encoding'] = 'chunked';
    delete hostHeaders['content-length'];
  }
  if (cookies.length > 0) hostHeaders.cookie = cookies.join('; ');
  else delete hostHeaders.cookie;
  return hostHeaders;
}

/** Restricts a host's cookie to that host's path, and hides it from scripts and other sites. */
function rewriteCookie(cookie: string, host: string): string {
  const [pair = '', ...attributes] = cookie.split(';').map((part) => part.trim());
  const keptAttributes = attributes.filter((attribute) => /^(expires|max-age)=/i.test(attribute));
  const path = attributes.find((attribute) => /^path=\//i.test(attribute))?.slice('path='.length);
  if (path && !leadsUpwards(path)) keptAttributes.push(`Path=/gateway/${host}${path}`);
  return [cookieMark + pair, ...keptAttributes, 'HttpOnly', 'SameSite=Strict'].join('; ');
}

/** Returns the gateway's path for a host. Undefined if the host isn't listed. */
type FindGatewayPath = (host: string) => string | undefined;

/** Makes redirects to listed hosts go through the gateway. Leaves all others as they are. */
function rewriteLocation(location: string, from: string, gatewayPathOf: FindGatewayPath): string {
  if (!URL.canParse(location, from)) return location;
  const { protocol, host, pathname, search, hash } = new URL(location, from);
  const gatewayPath = /^https?:$/.test(protocol) ? gatewayPathOf(host) : undefined;
  return gatewayPath ? gatewayPath + pathname + search + hash : location;
}

/** Returns the headers of a response that the app gets. `address` is the URL that was requested from the host. */
export function headersForApp(
  { statusCode = 0, headers }: { readonly statusCode?: number | undefined; readonly headers: IncomingHttpHeaders },
  address: URL,
  gatewayPathOf: FindGatewayPath,
): OutgoingHttpHeaders {
  const allowedHeaders = Object.entries(withoutConnectionHeaders(headers)).filter(
    ([name]) => !originHeaders.test(name),
  );
  // Must not be cached: the next request from this browser may be another user's.
  const appHeaders: OutgoingHttpHeaders = {
    ...Object.fromEntries(allowedHeaders),
    ...dataHeaders,
    'cache-control': 'no-store',
  };
  const cookies = headers['set-cookie']?.map((cookie) => rewriteCookie(cookie, address.host));
  if (cookies) appHeaders['set-cookie'] = cookies;
  if (headers.location && statusCode >= 300 && statusCode < 400) {
    appHeaders.location = rewriteLocation(headers.location, address.href, gatewayPathOf);
  }
  return appHeaders;
}
