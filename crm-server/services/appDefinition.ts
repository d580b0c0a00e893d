import { Refusal, type Route } from '../route.ts';
import type { AppContent } from '../state.ts';

/** Tells the app what else there is to fetch, also when the definition itself is no news. */
function versionHeaders({ sandbox, scripts, translations, botTranslations }: AppContent): Record<string, string> {
  return {
    ...(sandbox && { 'x-mobile-sandbox': sandbox }),
    ...(scripts && { 'x-mobile-script-version': scripts.version }),
    ...(translations && { 'x-mobile-translation-version': translations.version }),
    ...(botTranslations && { 'x-mobile-bot-translation-version': botTranslations.version }),
  };
}

/** The document that drives the app, for clients that can use it and don't have it. */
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
        throw new Refusal(418, 'This version of the app cannot be used any more');
      }
      const headers = versionHeaders(app);
      if (query.get('appVersion') === definition.applicationVersion) return { status: 204, headers };
      return { status: 200, headers, body: definition };
    },
  },
];
