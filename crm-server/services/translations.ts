import { memberOf } from '../memberOf.ts';
import type { Route } from '../route.ts';

/** The company's own texts for the app or its assistant, unless the app already has the current version. */
export const translations: readonly Route[] = [
  {
    method: 'GET',
    path: '/mobileRestApi/translations/:application',
    answer({ query }, { app }) {
      const texts = query.get('type') === 'bot' ? app.botTranslations : app.translations;
      if (!texts || query.get('version') === texts.version) return { status: 204 };
      return { status: 200, body: memberOf(texts.content, query.get('language') ?? '') ?? {} };
    },
  },
];
