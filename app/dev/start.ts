import { Context } from 'kxs/kxcontext';
import { CustomElementUtils } from 'kxs/kxcustomelement-utils';
import { createBrowserPlatform } from 'platform';
import { startCore } from 'vkcore';
import { Workbench } from './workbench.ts';

const kx = { Context, CustomElementUtils } as const;

declare global {
  interface Window {
    /** What the browser's console, and trials that use the pieces, ask the framework. */
    kx: typeof kx;
  }
}

window.kx = kx;

startCore(await createBrowserPlatform({ gateway: '/gateway/' }));
new Workbench().start();
