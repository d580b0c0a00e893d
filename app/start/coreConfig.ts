import { screens, scripting, services, translation } from 'vkcore';
import { AppLayoutProvider } from '../common/appLayoutProvider.ts';
import { AppScriptsProvider } from '../common/appScriptsProvider.ts';
import { DefaultAppDefinitionProvider } from '../common/defaultAppDefinitionProvider.ts';
import { translateLabelId } from '../i18n/translate.ts';
import { joinLogs, useChosenLogLevel } from '../shell/logger.ts';
import { Constants } from '../vocabulary/index.ts';

/** Provides the core with what it asks the app for. Nobody has to be signed in. */
export async function initialize(): Promise<void> {
  joinLogs();
  useChosenLogLevel();
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
  // The definition on the device may be from before an update of the app, and tells what the old one could use.
  services.MetadataProviderFactory.setVersionCompatibilityExpression(Constants.VC_EXPRESSION);
  screens.AppLayoutProviderHolder.getInstance().setAppLayoutProvider(AppLayoutProvider);
  scripting.setAppScriptsProvider(AppScriptsProvider);
  translation.TranslationService.setTranslationBundleProvider({ translate: translateLabelId });
}
