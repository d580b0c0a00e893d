import './console.ts';
import { createBrowserPlatform } from 'platform';
import { startCore } from 'vkcore';
import { Workbench } from './workbench.ts';

startCore(await createBrowserPlatform({ gateway: '/gateway/' }));
new Workbench().start();
