import { setTimeout } from 'node:timers/promises';
import type { CrmServer } from 'crm-server';

/** Waits until the app has sent no request for a second, so that the server's next change isn't in its answers. */
export async function waitForLastRequest({ requests }: CrmServer): Promise<void> {
  for (let count = -1; count !== requests.all.length; ) {
    count = requests.all.length;
    await setTimeout(1000);
  }
}
