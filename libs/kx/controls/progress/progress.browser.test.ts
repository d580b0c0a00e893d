import 'kxs/kxprogress';
import { Context } from 'kxs/kxcontext';
import { expect, it } from 'vitest';

it.each(['kx-progress-bar', 'kx-progress-circle'])(
  '%s tells readers how far it is, as long as anybody knows',
  async (tag) => {
    const host = document.createElement('div');
    host.dataset.kxBindingProvider = 'none';
    host.innerHTML = `<${tag} value="33.4" aria-label="Sync"></${tag}>`;
    document.body.append(host);
    const element = host.firstElementChild;
    const seen: unknown[] = [];
    for (const value of [33.4, 120, -1]) {
      Object.assign(element ?? {}, { value });
      await Context.getPageContext().getBusyContext().whenReady(1000);
      seen.push(element?.getAttribute('aria-valuenow'));
    }
    expect([element?.role, element?.ariaLabel, seen]).toEqual(['progressbar', 'Sync', ['33', '100', null]]);
    host.remove();
  },
);
