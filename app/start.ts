import { bindNodes } from 'kxs/kxbinding';
import { createBrowserPlatform } from 'platform';
import { startCoreForSignIn } from 'vkcore';
import { obeyManagement } from './config/emmUtils.ts';
import { receiveLinks } from './navigation/deepLinking.ts';
import { setNotificationHandlers } from './navigation/notificationUtils.ts';
import { keepRelease } from './release/keepRelease.ts';
import { AppController } from './shell/appController.ts';
import { manageLifeCycle } from './shell/lifeCycleManager.ts';
import './shell/page.css';

const runtime = startCoreForSignIn(await createBrowserPlatform({ gateway: '/gateway/' }));
obeyManagement(runtime);
manageLifeCycle(runtime);
receiveLinks(runtime);
setNotificationHandlers(runtime);
keepRelease(runtime);

const controller = new AppController();
bindNodes(document.body, { $data: controller });
controller.start();
