/*
 * Sends GET and POST requests through the platform's HTTP client and leaves it to the log to show
 * the outcome. Both buttons use the address that is in the form when they are pressed.
 */
import { Runtime } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

export const piece: Piece = {
  title: 'HTTP',
  render(host) {
    const { http } = Runtime.current.platform;
    const address = labelledInput('Address', '/crmRestApi/resources/latest', { type: 'url' });
    const data = labelledInput('Data to post', '{"Name":"Ballymore Creamery"}');
    host.append(
      make('div', { className: 'workbench-form' }, address.field, data.field),
      actionsWithLog({
        Get: () => http.request({ url: address.input.value, timeout: 10_000 }),
        Post: () => {
          const headers = { 'content-type': 'application/json' };
          // The data is passed on as typed and isn't parsed here, so malformed JSON can be tried
          // too.
          return http.request({
            url: address.input.value,
            method: 'POST',
            headers,
            data: data.input.value,
            timeout: 10_000,
          });
        },
      }),
    );
  },
};
