/*
 * Connects the core to the app in two steps. `initialize` registers the app's providers for
 * definitions, layouts, scripts and translations. `bootstrap` takes the core properties from the
 * login service, adds the developer settings to them and starts the core with the result. Both
 * apply the chosen log level before they hand anything to the core.
 */
import { Translations } from 'kxs/kxtranslation';
import { screens, scripting, security, services, translation } from 'vkcore';
import { LoginService } from '../auth/loginService.ts';
import { AppLayoutProvider } from '../common/appLayoutProvider.ts';
import { AppScriptsProvider } from '../common/appScriptsProvider.ts';
import { DefaultAppDefinitionProvider } from '../common/defaultAppDefinitionProvider.ts';
import { handCacheTo } from './cacheOwner.ts';
import { readDeveloperSettings } from './developerSettings.ts';
import { joinLogs, setLogLevel } from './logger.ts';

/** Gives the core what it asks the app for. Nobody has to be signed in. */
export async function initialize(): Promise<void> {
  joinLogs();
  useChosenLogLevel();
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
  screens.AppLayoutProviderHolder.getInstance().setAppLayoutProvider(AppLayoutProvider);
  scripting.setAppScriptsProvider(AppScriptsProvider);
  translation.TranslationService.setTranslationBundleProvider({
    translate: (key, ...values) => Translations.getTranslatedString(key, ...values),
  });
}

/** Starts the core for who has signed in. Fails when that is not possible. */
export async function bootstrap(): Promise<void> {
  useChosenLogLevel();
  // Has to be read before the core's bootstrap below, which clears these settings.
  const { useDefaultAppDef, forceOffline, enableGQL, enableArchive } = readDeveloperSettings();
  const properties = await LoginService.getInstance().getCoreProperties();
  // Settings can hold any JSON value, so only a real `true` switches an option on: a missing
  // value, 1 or the text 'true' counts as off.
  properties.useDefaultAppDef = useDefaultAppDef === true;
  properties.forceOffline = forceOffline === true;
  properties.enableGQL = enableGQL === true;
  properties.logArchiveEnabled = enableArchive === true;
  properties.startsFromDevice = true;
  await security.AuthenticationManager.getInstance().bootstrap(properties);
  const user = services.UserSettingsProvider.getInstance().getLocalUserSettings()?.UserName;
  handCacheTo(`${user} at ${properties.host}`);
}

function useChosenLogLevel(): void {
  const { logLevel } = readDeveloperSettings();
  // If no text is set, the current level stays as it is.
  if (typeof logLevel === 'string') setLogLevel(logLevel);
}
