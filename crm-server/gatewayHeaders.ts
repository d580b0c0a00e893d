import type { IncomingHttpHeaders, OutgoingHttpHeaders } from 'node:http';
import { dataHeaders } from './contentPolicy.ts';
import { climbs } from './paths.ts';

/** Headers that speak of one line, not of what travels over it. */
const ofTheLine = [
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

/** What tells a host about the page that calls. On a phone nothing of it is sent. */
const ofThePage = /^(origin|referer|sec-.*|forwarded|x-forwarded-.*)$/;

/**
 * What a host says about its own origin. Here it would hold for the app's: "clear-site-data" would empty its databases,
 * and a challenge would open the browser's own dialog over it.
 */
const ofTheOrigin =
  /^(access-control-.*|alt-svc|clear-site-data|content-security-policy.*|cross-origin-.*|nel|origin-agent-cluster|permissions-policy|refresh|report-to|reporting-endpoints|service-worker-allowed|strict-transport-security|www-authenticate|x-frame-options)$/;

/** Marks the cookies of listed hosts, so that no other cookie of this origin is sent to them. */
const cookieMark = 'gateway.';

function withoutLine(headers: IncomingHttpHeaders): OutgoingHttpHeaders {
  const named = (headers.connection ?? '').split(',').map((name) => name.trim().toLowerCase());
  const dropped = new Set([...ofTheLine, ...named]);
  // Without its length, a body would pass for the next request on the line.
  dropped.delete('content-length');
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !dropped.has(name)));
}

/** The headers of a request as the host gets them. */
export function headersForHost(headers: IncomingHttpHeaders, host: string): OutgoingHttpHeaders {
  const sent = Object.fromEntries(Object.entries(withoutLine(headers)).filter(([name]) => !ofThePage.test(name)));
  const cookies = (headers.cookie ?? '')
    .split(/; */)
    .filter((cookie) => cookie.startsWith(cookieMark))
    .map((cookie) => cookie.slice(cookieMark.length));
  sent.host = host;
  sent['x-forwarded-proto'] = 'https';
  // Whatever frame a body without a length came in, it gets one that all hosts read alike.
  if (headers['transfer-encoding']) {
    sent['transfer-encoding'] = 'chunked';
    delete sent['content-length'];
  }
  if (cookies.length > 0) sent.cookie = cookies.join('; ');
  else delete sent.cookie;
  return sent;
}

/** Keeps a host's cookie to that host's path, and from scripts and other sites. */
function rewriteCookie(cookie: string, host: string): string {
  const [pair = '', ...attributes] = cookie.split(';').map((part) => part.trim());
  const kept = attributes.filter((attribute) => /^(expires|max-age)=/i.test(attribute));
  const path = attributes.find((attribute) => /^path=\//i.test(attribute))?.slice('path='.length);
  if (path && !climbs(path)) kept.push(`Path=/gateway/${host}${path}`);
  return [cookieMark + pair, ...kept, 'HttpOnly', 'SameSite=Strict'].join('; ');
}

/** Where the gateway has a host. Undefined for one that it does not list. */
type LeadTo = (host: string) => string | undefined;

/** Leads a redirect to a listed host through the gateway, and leaves any other alone. */
function rewriteLocation(location: string, from: string, leadTo: LeadTo): string {
  if (!URL.canParse(location, from)) return location;
  const { protocol, host, pathname, search, hash } = new URL(location, from);
  const place = /^https?:$/.test(protocol) ? leadTo(host) : undefined;
  return place ? place + pathname + search + hash : location;
}

/** The headers of an answer as the app gets them. `address` is where the host was asked. */
export function headersForApp(
  { statusCode = 0, headers }: { readonly statusCode?: number | undefined; readonly headers: IncomingHttpHeaders },
  address: URL,
  leadTo: LeadTo,
): OutgoingHttpHeaders {
  const kept = Object.entries(withoutLine(headers)).filter(([name]) => !ofTheOrigin.test(name));
  // The next request from this browser may be another user's.
  const sent: OutgoingHttpHeaders = { ...Object.fromEntries(kept), ...dataHeaders, 'cache-control': 'no-store' };
  const cookies = headers['set-cookie']?.map((cookie) => rewriteCookie(cookie, address.host));
  if (cookies) sent['set-cookie'] = cookies;
  if (headers.location && statusCode >= 300 && statusCode < 400) {
    sent.location = rewriteLocation(headers.location, address.href, leadTo);
  }
  return sent;
}
