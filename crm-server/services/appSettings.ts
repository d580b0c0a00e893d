import type { Route } from '../route.ts';

/** The company's settings for its users: one document, whatever name the app asks for. */
export const appSettings: readonly Route[] = [
  {
    method: 'GET',
    path: '/mobileRestApi/settings/:id',
    answer(_, { app: { settings, sandbox } }) {
      const headers: Record<string, string> = sandbox ? { 'x-mobile-sandbox': sandbox } : {};
      return settings ? { status: 200, headers, body: settings } : { status: 204, headers };
    },
  },
];
