/*
 * Applies the rules of device management on a simulated phone, whose managed values each test sets
 * itself. The effects are observed as canceled page events, recorded screen actions and returned
 * values. Ending the core after a test matters, because the listeners that lock the page last
 * until its `ended` signal.
 */
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { type Runtime, startCore } from 'vkcore';
import { managedApp } from '../auth/managedApp.ts';
import { ApplicationCacheService } from '../shell/applicationCacheService.ts';
import { applyManagementRules, getConfigValue, isDeviceRestricted } from './emmUtils.ts';

let phone: SimulatedPhone;
let runtime: Runtime;
let field: HTMLInputElement;

beforeEach(async () => {
  phone = new SimulatedPhone();
  runtime = startCore(await phone.start());
  field = document.createElement('input');
  document.body.append(field);
});

afterEach(() => {
  field.remove();
  runtime.end();
});

/**
 * `dispatchEvent` returns false once a listener has prevented the default, so true means that the
 * page let the event through. An event that isn't cancelable would always give true.
 */
const isAllowed = (type: string, target: Element = field) =>
  target.dispatchEvent(new Event(type, { bubbles: true, cancelable: true }));

it('disables copying if the company sets the option to any value, even "false"', async () => {
  applyManagementRules(runtime);
  managedApp.current.checkAndDisableCopyPaste();
  // If no value is set, nothing happens that the test could wait for. The pause gives the
  // asynchronous check time to lock the page by mistake.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(isAllowed('copy')).toBe(true);

  phone.management.values.set('VKM_DISABLE_COPYPASTE', 'false');
  managedApp.current.checkAndDisableCopyPaste();
  await vi.waitFor(() => expect(isAllowed('copy')).toBe(false));
  expect([isAllowed('paste'), isAllowed('contextmenu', document.body)]).toEqual([false, false]);

  // A field that is added after the lock must be covered as well.
  const laterField = document.createElement('input');
  field.after(laterField);
  expect(isAllowed('paste', laterField)).toBe(false);
  laterField.remove();
});

it('blocks screenshots if the company forbids them', async () => {
  phone.management.values.set('VKM_DISABLE_SCREEN_CAPTURE', 'true');
  applyManagementRules(runtime);
  await vi.waitFor(() => expect(phone.management.screenActions).toEqual(['block', 'block_app_switcher']));
});

// Two empty keys are equal but still restrict the device. In the last case, both sides are trimmed
// before they are compared, so " key " matches "key".
it.each([
  ['', '', true],
  ['key', '', true],
  ['', 'key', true],
  ['other', 'key', true],
  [' key ', 'key', false],
])('a device with the key "%s" is restricted if "%s" is expected: %s', async (key, expected, isRestricted) => {
  phone.management.values.set('VKM_ACCESS_KEY', key);
  ApplicationCacheService.getInstance().set('VKM_ACCESS_KEY', expected);
  expect(await isDeviceRestricted()).toBe(isRestricted);
});

it('finds no managed values in a browser', async () => {
  // With no managed value to find, the key is empty, and an empty key always counts as restricted.
  runtime = startCore(await new SimulatedPhone({ platform: 'web' }).start());
  expect([await getConfigValue('VKM_HOST'), await isDeviceRestricted()]).toEqual(['', true]);
});
