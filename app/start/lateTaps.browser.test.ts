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
let heard: number;

beforeEach(async () => {
  app.runtime.fill(screenLoader, async () => emptyScreen);
  host = document.createElement('main');
  button = document.createElement('button');
  host.append(document.createElement('kx-module'));
  host.firstElementChild?.append(button);
  document.body.append(host);
  heard = 0;
  time = 0;
  button.addEventListener('click', () => heard++);
  ignoreLateTaps(app.runtime);
  await VkRouter.getInstance().loadModule(observable<PageModule>({ view: [] }));
});

afterEach(() => host.remove());

let time: number;
const send = (type: string, detail: number, clientX = 20) => {
  const init = { bubbles: true, cancelable: true, pointerType: 'touch', detail, clientX, clientY: 20 };
  // As if no time had passed, however long the screen takes to come.
  button.dispatchEvent(Object.defineProperty(new PointerEvent(type, init), 'timeStamp', { value: time }));
};
const touch = () => send('pointerdown', 0);
const lift = (clientX?: number) => send('click', 1, clientX);
const goOn = () => VkRouter.getInstance().navigate('pendingSync');
const wait = () => {
  time += 1000;
};

it.each([
  ['a tap counts where it began', [touch, lift], 1],
  ['a tap that began on the screen before does not count', [touch, goOn, lift], 0],
  ['the second tap of two does not count on the next screen', [touch, lift, goOn, touch, lift], 1],
  ['a later one does', [touch, lift, goOn, wait, touch, lift], 2],
  ['on the same screen both count', [touch, lift, touch, lift], 2],
  ['a tap elsewhere on the next screen counts', [touch, lift, goOn, touch, () => lift(200)], 2],
  ['keys press a button of the next screen at once', [touch, lift, goOn, () => button.click()], 2],
])('%s', async (_, steps, expected) => {
  for (const step of steps) await step();
  expect(heard).toBe(expected);
});
