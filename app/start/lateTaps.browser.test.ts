/*
 * Replays touches, clicks and screen changes on one button, and counts the clicks that get past
 * the capturing listeners on the document. The steps of a row run in order and each is awaited, so
 * a navigation settles before the next event is sent. Time stands still unless a step moves it.
 */
import { observable } from 'kxs/kxobservable';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { emptyScreen, useOfflineApp } from '../common/offlineApp.testing.ts';
import type { PageModule } from '../shell/pageModule.ts';
import { VkRouter } from '../shell/router.ts';
import { screenLoader } from '../shell/screens.ts';
import { ignoreLateTaps } from './lateTaps.ts';

const app = useOfflineApp();
let host: HTMLElement;
let button: HTMLButtonElement;
let tapCount: number;

beforeEach(async () => {
  app.runtime.provide(screenLoader, async () => emptyScreen);
  host = document.createElement('main');
  button = document.createElement('button');
  // Clicks are filtered only inside `main > kx-module`, so the button needs exactly these parents.
  host.append(document.createElement('kx-module'));
  host.firstElementChild?.append(button);
  document.body.append(host);
  tapCount = 0;
  time = 0;
  button.addEventListener('click', () => tapCount++);
  ignoreLateTaps(app.runtime);
  await VkRouter.getInstance().loadModule(observable<PageModule>({ view: [] }));
});

afterEach(() => host.remove());

let time: number;
const send = (type: string, detail: number, clientX = 20) => {
  const init = { bubbles: true, cancelable: true, pointerType: 'touch', detail, clientX, clientY: 20 };
  // The fixed time makes taps follow each other immediately, however long the screen takes to load.
  button.dispatchEvent(Object.defineProperty(new PointerEvent(type, init), 'timeStamp', { value: time }));
};
const touch = () => send('pointerdown', 0);
/**
 * A `detail` of 1 marks the click as a tap, whereas `button.click()` sends 0, like a key press.
 */
const lift = (clientX?: number) => send('click', 1, clientX);
const openNextScreen = () => VkRouter.getInstance().navigate('pendingSync');
const wait = () => {
  // Without this second, the next tap would count as the second of a double tap and be dropped,
  // because the first one was on another screen.
  time += 1000;
};

// In the double tap row, the second touch already begins on the new screen, so it isn't late. Its
// click is dropped because `tappedState` still holds the screen of the first tap.
it.each([
  ['accepts a tap on the screen where it began', [touch, lift], 1],
  ['ignores a tap that began on the previous screen', [touch, openNextScreen, lift], 0],
  ['ignores the second tap of a double tap on the next screen', [touch, lift, openNextScreen, touch, lift], 1],
  ['accepts a later tap on the next screen', [touch, lift, openNextScreen, wait, touch, lift], 2],
  ['accepts both taps of a double tap on the same screen', [touch, lift, touch, lift], 2],
  ['accepts a tap at another position on the next screen', [touch, lift, openNextScreen, touch, () => lift(200)], 2],
  ['accepts keys on the next screen immediately', [touch, lift, openNextScreen, () => button.click()], 2],
])('%s', async (_, steps, expected) => {
  for (const step of steps) await step();
  expect(tapCount).toBe(expected);
});
