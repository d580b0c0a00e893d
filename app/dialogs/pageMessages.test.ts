/*
 * Pairs sequences of messages with the texts expected to remain, then describes how banners wait
 * between `holdBanners` and `releaseBanners`.
 */
import { expect, it } from 'vitest';
import { type PageMessage, PageMessages } from './pageMessages.ts';

const banner = { message: 'banner', isToastBanner: true };

it.each<[string, readonly PageMessage[], string]>([
  ['one message at a time', [{ message: 'a' }, { message: 'b' }], 'b'],
  ['as many as are to stay', [{ message: 'a' }, { message: 'b', doNotClearMessages: true }], 'a b'],
  ['banners beside them', [{ message: 'a' }, banner, { message: 'b' }], 'banner b'],
  [
    'the last of an id',
    [
      { ...banner, messageId: '1' },
      { ...banner, message: 'new', messageId: '1' },
    ],
    'new',
  ],
])('shows %s', (_, given, expected) => {
  const messages = new PageMessages();
  for (const message of given) messages.show(message);
  expect(messages.shown.value.map(({ detail }) => detail).join(' ')).toBe(expected);
});

it('keeps banners back while they would disturb', () => {
  const messages = new PageMessages();
  // Has to come before `show`, which queues a banner only if a list of held ones exists.
  messages.holdBanners();
  messages.show(banner);
  messages.show({ message: 'a', type: 'MESSAGE_TYPE_ERROR' });
  expect(messages.shown.value).toMatchObject([{ detail: 'a', severity: 'error' }]);
  messages.releaseBanners();
  messages.show(banner);
  // Counts the error and two equal banners, which don't replace each other without an id.
  expect(messages.shown.value.length).toBe(3);
});
