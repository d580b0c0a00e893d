import { Context } from 'kxs/kxcontext';
import { CustomElementUtils } from 'kxs/kxcustomelement-utils';
import { createBrowserPlatform } from 'platform';
import { startCore } from 'vkcore';
import { Workbench } from './workbench.ts';

const kx = { Context, CustomElementUtils } as const;

declare global {
  interface Window {
    /** The framework, for the browser's console and for automated trials of the pieces. */
    kx: typeof kx;
  }
}

window.kx = kx;

startCore(await createBrowserPlatform({ gateway: '/gateway/' }));
new Workbench().start();
