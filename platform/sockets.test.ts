/*
 * Checks which socket URLs are led through the page's gateway and which stay as they are.
 */
import { expect, it } from 'vitest';
import { socketThroughGateway } from './sockets.ts';

// A rewritten URL takes the page's scheme, so "wss:" becomes "ws:" on the "http:" page.
it.each([
  ['wss://bot.test:8443/chat?user=a%26b', 'https://app.test/', 'wss://app.test/gateway/bot.test:8443/chat?user=a%26b'],
  ['wss://bot.test/chat', 'http://localhost:8080/', 'ws://localhost:8080/gateway/bot.test/chat'],
  ['wss://app.test/chat', 'https://app.test/', 'wss://app.test/chat'],
  ['ws://bot.test/chat', 'http://localhost:8080/', 'ws://bot.test/chat'],
])('opens the socket %s from the page %s as %s', (url, page, openedUrl) => {
  expect(socketThroughGateway(url, page, '/gateway/')).toBe(openedUrl);
});
