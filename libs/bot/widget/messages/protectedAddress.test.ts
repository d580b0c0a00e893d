/*
 * Checks which attachment addresses get the user's token: those with the server's exact scheme and
 * host that don't carry a token yet. The others must come back unchanged, including addresses that
 * only mention the host or begin with it, and relative ones.
 */
import { expect, test } from 'vitest';
import { withToken } from './protectedAddress.ts';

const server = { URI: 'chat.example', enableSecureConnection: true };

test.for([
  ['https://chat.example/files/1', 'https://chat.example/files/1?token=secret.1'],
  ['https://chat.example/files/1?size=2', 'https://chat.example/files/1?size=2&token=secret.1'],
  ['https://chat.example/files/1?token=other', 'https://chat.example/files/1?token=other'],
  ['https://elsewhere.example/?from=chat.example', 'https://elsewhere.example/?from=chat.example'],
  ['https://chat.example.elsewhere.example/1', 'https://chat.example.elsewhere.example/1'],
  ['http://chat.example/files/1', 'http://chat.example/files/1'],
  ['files/1', 'files/1'],
])('with the user’s token, %s becomes %s', ([address, expected]) => {
  expect(withToken(address ?? '', 'secret.1', server)).toBe(expected);
});
