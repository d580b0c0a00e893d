/*
 * Builds the body of the real start page with its controller, then changes the current view to see
 * which shared parts are present. The dialogs stay throughout, while the banner and the drawer
 * come and go with the view.
 */
import { bindNodes } from 'kxs/kxbinding';
import { expect, it } from 'vitest';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import page from '../index.html?raw';
import { callPageElement } from '../shell/pageElements.ts';
import { AppController } from './appController.ts';
import { placePageParts } from './pageParts.ts';
import '../kestrix-composites/signedInParts.ts';

useOfflineApp();

it('shows dialogs on every screen, and banner and drawer only after the login', async () => {
  const host = document.createElement('div');
  // Takes the markup from `globalBody` up to the end of the body, without the page's head.
  host.innerHTML = page.slice(page.indexOf('<div id="globalBody"'), page.indexOf('</body>'));
  document.body.append(host);
  const controller = new AppController();
  bindNodes(host, { $data: controller });
  placePageParts();

  const dialogs = ['#actionSheet', '#alertBox', '#contextualActionSheet'];
  const [banner, drawer] = ['kx-vkm-sync-banner', '#askCorvane'];
  const present = () => [...dialogs, banner, drawer].filter((part) => host.querySelector(part));
  // Changes the view's name directly, without going through the router.
  const show = (name: string) => Reflect.set(controller.moduleConfig, 'value', { view: [], currentViewName: name });
  expect(present()).toEqual(dialogs);
  for (const [name, ...parts] of [['devAuthenticator', banner], ['login'], ['home', banner, drawer]] as const) {
    show(name);
    await expect.poll(present).toEqual([...dialogs, ...parts]);
  }

  // Removes the drawer, so that "edit" has to create it again.
  show('login');
  await expect.poll(present).toEqual(dialogs);
  // A screen may call the drawer before it's ready.
  const arrivals = new MutationObserver(() => {
    // Calls `hide` as soon as the drawer is in the page. The `hidden` attribute awaited below
    // shows that this early call had its effect.
    if (!host.querySelector(drawer)) return;
    arrivals.disconnect();
    callPageElement('askCorvane', 'hide');
  });
  arrivals.observe(host, { childList: true, subtree: true });
  show('edit');
  await expect.poll(() => host.querySelector(`${drawer}[hidden]`)).not.toBeNull();
  host.remove();
});
