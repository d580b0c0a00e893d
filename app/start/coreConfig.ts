import { screens, scripting, services, translation } from 'vkcore';
import { AppLayoutProvider } from '../common/appLayoutProvider.ts';
import { AppScriptsProvider } from '../common/appScriptsProvider.ts';
import { DefaultAppDefinitionProvider } from '../common/defaultAppDefinitionProvider.ts';
import { translateLabelId } from '../i18n/translate.ts';
import { joinLogs, useChosenLogLevel } from '../shell/logger.ts';
import { Constants } from '../vocabulary/index.ts';

/** Gives the core the providers that it needs from the app. Doesn't require a signed-in user. */
export async function initialize(): Promise<void> {
  joinLogs();
  useChosenLogLevel();
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
  // Takes precedence over the expression in the stored definition, which may be older than the app.
  services.MetadataProviderFactory.setVersionCompatibilityExpression(Constants.VC_EXPRESSION);
  screens.AppLayoutProviderHolder.getInstance().setAppLayoutProvider(AppLayoutProvider);
  scripting.setAppScriptsProvider(AppScriptsProvider);
  translation.TranslationService.setTranslationBundleProvider({ translate: translateLabelId });
}
