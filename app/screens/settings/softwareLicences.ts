import { observable } from 'kxs/kxobservable';
import { log } from 'vkcore';

/** The build puts it there. */
const address = '/licences.txt';

/** The licences of the software of others in the app, which come when somebody wants to see them. */
export class SoftwareLicences {
  readonly text = observable('');
  readonly hasFailed = observable(false);

  readonly read = async ({ currentTarget }: Event): Promise<void> => {
    if (!(currentTarget instanceof HTMLDetailsElement) || !currentTarget.open || this.text.value) return;
    this.hasFailed.value = false;
    try {
      const response = await fetch(address);
      if (!response.ok) throw new Error(`${address} answers ${response.status}`);
      this.text.value = await response.text();
    } catch (error) {
      this.hasFailed.value = true;
      log.VKCoreLogger.getLogger().error('settings: licences', error);
    }
  };
}
