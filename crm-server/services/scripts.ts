import type { Route } from '../route.ts';

/** The company's business scripts, unless the app already has the current version. */
export const scripts: readonly Route[] = [
  {
    method: 'GET',
    path: '/mobileRestApi/scripts/:application',
    answer({ query }, { app }) {
      if (!app.scripts || query.get('version') === app.scripts.version) return { status: 204 };
      const headers = { 'x-mobile-script-version': app.scripts.version };
      return { status: 200, headers, body: app.scripts.content };
    },
  },
];
