import { connection, webstore } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'Requests',
  render(host) {
    const server = labelledInput('Server', 'crm.shannoncooling.example');
    const name = labelledInput('Name', 'niamh.doyle');
    const password = labelledInput('Password', '', { type: 'password', autocomplete: 'off' });
    const signIn = () => ({ Authorization: `Basic ${btoa(`${name.input.value}:${password.input.value}`)}` });
    const open = async () => {
      webstore.WebStoreFactory.getSessionStore().set('host', server.input.value);
      return connection.ConnectionManagerFactory.getConnectionManager();
    };
    const handler = async () => (await open()).getRequestHandler();
    const get = async (path: string) => {
      const requests = await handler();
      return requests.get(`${requests.getCrmRestApiUrl()}/${path}`, signIn());
    };
    host.append(
      make('div', { className: 'workbench-form' }, server.field, name.field, password.field),
      actionsWithLog({
        Ping: async () => {
          const requests = await handler();
          return requests.isHostReachable(requests.getCrmRestApiUrl());
        },
        'Framework version': async () => (await handler()).getRESTFwkVersion(),
        'List accounts': () => get('accounts?limit=2'),
        'Request an unknown path': () => get('nothing'),
        'Relay a token': async () => (await handler()).refreshJWTToken(undefined, undefined, signIn()),
      }),
    );
  },
};
