/*
 * Checks in a browser how the text and password fields set up their inputs for text that isn't
 * normal language.
 */
import { useTestPage } from 'kxs/kxtestpage';
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import 'kxs/kxinputtext';

const page = useTestPage();

// Restores the user agent that the first test replaces, so that later tests don't run as Android.
afterEach(() => vi.restoreAllMocks());

it('does not change an email address while it is typed on a phone', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (Linux; Android 14) Chrome/126.0 Mobile');
  const element = await page.show('<kx-input-text virtual-keyboard="email"></kx-input-text>');
  const input = page.find('input');
  await userEvent.type(input, 'kim@käthe.de ');
  await userEvent.tab();
  // The typed space at the end is missing in both values. The attribute "off" reads as "none"
  // through the `autocapitalize` property.
  expect([element.value, element.rawValue, input.inputMode, input.autocapitalize]).toEqual([
    'kim@käthe.de',
    'kim@käthe.de',
    'email',
    'none',
  ]);
});

it('prevents keyboards from learning a revealed password', async () => {
  await page.show('<kx-input-password mask-icon="visible"></kx-input-password>');
  const input = page.find('input');
  await userEvent.click(page.find('button'));
  expect([input.type, input.spellcheck, input.autocapitalize]).toEqual(['text', false, 'none']);
});
