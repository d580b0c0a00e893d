/*
 * Talks to the CRM server directly with `fetch`, past the app's core, so that a test can change an
 * account behind the app's back or see what the server really holds. Both functions find the
 * record by the row's primary key and use the sample user's credentials.
 */
import type { CrmServer } from 'crm-server';
import type { model } from 'vkcore';
import { signInHeaders } from './support.ts';

export const restPath = '/crmRestApi/resources/latest';

/** Requests that create and change accounts. */
export const post = `POST ${restPath}/accounts`;
export const patch = `PATCH ${restPath}/accounts/:key`;

export async function changeAsColleague({ url }: CrmServer, row: model.Row, values: object): Promise<void> {
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  const body = JSON.stringify(values);
  await fetch(`${url}${restPath}/accounts/${row.getPrimaryKeyValue()}`, { method: 'PATCH', headers, body });
}

export async function readFromServer({ url }: CrmServer, row: model.Row): Promise<Readonly<Record<string, unknown>>> {
  const path = `${restPath}/accounts/${row.getPrimaryKeyValue()}`;
  return (await fetch(url + path, { headers: signInHeaders })).json();
}
