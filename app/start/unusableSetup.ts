import { type Runtime, screens } from 'vkcore';
import { PageMessages } from '../dialogs/pageMessages.ts';
import { say } from '../i18n/companySetup.ts';

/** Informs the user that the app continues without the company's latest definition or settings. */
export function alertOnUnusableSetup(runtime: Runtime): void {
  runtime.provide(screens.reportUnusableSetup, () => {
    const message = say('companySetup.UNUSABLE');
    PageMessages.getInstance().show({
      message,
      type: 'MESSAGE_TYPE_ERROR',
      messageId: 'unusableSetup',
      isToastBanner: true,
    });
  });
}
