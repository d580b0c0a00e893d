import { Refusal, type Route } from '../route.ts';
import type { AppContent } from '../state.ts';

/** Returns the versions of other content that the app can fetch, even if the definition itself hasn't changed. */
function versionHeaders({ sandbox, scripts, translations, botTranslations }: AppContent): Record<string, string> {
  return {
    ...(sandbox && { 'x-mobile-sandbox': sandbox }),
    ...(scripts && { 'x-mobile-script-version': scripts.version }),
    ...(translations && { 'x-mobile-translation-version': translations.version }),
    ...(botTranslations && { 'x-mobile-bot-translation-version': botTranslations.version }),
  };
}

/** The application definition, for clients that support it and don't have this version yet. */
export const appDefinition: readonly Route[] = [
  {
    method: 'GET',
    path: '/mobileRestApi/definitions/:application',
    answer({ param, query }, { app }) {
      const { definition, usableBy } = app;
      if (definition?.applicationId !== param('application')) {
        throw new Refusal(404, `There is no application ${param('application')}`);
      }
      if (usableBy && !usableBy.includes(query.get('versionCompatibilityExp') ?? '')) {
        throw new Refusal(418, 'This version of the app can no longer be used');
      }
      const headers = versionHeaders(app);
      if (query.get('appVersion') === definition.applicationVersion) return { status: 204, headers };
      return { status: 200, headers, body: definition };
    },
  },
];
