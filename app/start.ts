/*
 * Starts the app in the page body and passes the result to the service worker setup, or loads the
 * no-storage screen if storage isn't allowed.
 */
import { createBrowserPlatform } from 'platform';
import { installServiceWorker } from './release/installServiceWorker.ts';
import { isStorageAllowed } from './shell/isStorageAllowed.ts';
import { startApp } from './start/startApp.ts';
import './shell/page.css';

if (isStorageAllowed())
  installServiceWorker(startApp(await createBrowserPlatform({ gateway: '/gateway/' }), document.body));
else (await import('./screens/login/noStorage/index.ts')).showNoStorage(document.body);
