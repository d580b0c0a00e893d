import { security, services } from 'vkcore';
import { cacheUserOf, lastServer, switchCacheOwner } from '../shell/cacheOwner.ts';
import { readDeveloperSettings } from '../shell/developerSettings.ts';
import { useChosenLogLevel } from '../shell/logger.ts';
import { LoginService } from './loginService.ts';

/**
 * Starts the core for the signed-in user. Rejects if that isn't possible. Returns true if another user has used the app
 * since it was opened.
 */
export async function bootstrap(): Promise<boolean> {
  useChosenLogLevel();
  const { useDefaultAppDef, forceOffline, enableGQL, enableArchive } = readDeveloperSettings();
  const properties = await LoginService.getInstance().getCoreProperties();
  properties.useDefaultAppDef = useDefaultAppDef === true;
  properties.forceOffline = forceOffline === true;
  properties.enableGQL = enableGQL === true;
  properties.logArchiveEnabled = enableArchive === true;
  properties.startsFromDevice = true;
  security.keepStoredIdentities(lastServer());
  await security.AuthenticationManager.getInstance().bootstrap(properties);
  const user = services.UserSettingsProvider.getInstance().getLocalUserSettings()?.UserName;
  return switchCacheOwner(cacheUserOf(user, properties.host));
}
