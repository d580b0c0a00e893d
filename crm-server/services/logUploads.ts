import { isJsonObject, Refusal, type Route } from '../route.ts';

/** Accepts the usage logs that the app sends, and discards them. */
export const logUploads: readonly Route[] = [
  {
    method: 'POST',
    path: '/mobileRestApi/logs/:log',
    answer({ body }) {
      if (!isJsonObject(body) || !Array.isArray(body.records)) throw new Refusal(400, 'The records are missing');
      return { status: 204 };
    },
  },
];
