import { Hook } from 'vkcore';

/** Goes on with mails that the user wrote offline and that are sent by now. Called once the core has started. */
export const followUpSentMail = new Hook<() => void>(() => {});
