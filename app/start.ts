import { bindNodes } from 'kxs/kxbinding';
import { createBrowserPlatform } from 'platform';
import { startCoreForSignIn } from 'vkcore';
import { obeyManagement } from './config/emmUtils.ts';
import { receiveLinks } from './navigation/deepLinking.ts';
import { setNotificationHandlers } from './navigation/notificationUtils.ts';
import { keepRelease } from './release/keepRelease.ts';
import { isStorageAllowed } from './shell/isStorageAllowed.ts';
import { AppController } from './start/appController.ts';
import { tellOfDatabaseLoss } from './start/databaseLoss.ts';
import { manageLifeCycle } from './start/lifeCycleManager.ts';
import './shell/page.css';

async function start(): Promise<void> {
  const runtime = startCoreForSignIn(await createBrowserPlatform({ gateway: '/gateway/' }));
  obeyManagement(runtime);
  manageLifeCycle(runtime);
  receiveLinks(runtime);
  setNotificationHandlers(runtime);
  tellOfDatabaseLoss(runtime);
  keepRelease(runtime);

  const controller = new AppController();
  bindNodes(document.body, { $data: controller });
  controller.start();
}

if (isStorageAllowed()) await start();
else (await import('./screens/login/noStorage/index.ts')).showNoStorage(document.body);
