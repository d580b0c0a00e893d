import { createBrowserPlatform } from 'platform';
import { Runtime } from 'vkcore';
import { Workbench } from './workbench.ts';

new Runtime(await createBrowserPlatform({ gateway: '/gateway/' })).start();
new Workbench().start();
