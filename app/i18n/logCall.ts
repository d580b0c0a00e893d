import { topic } from './translate.ts';

/**
 * Default subjects of logged calls, emails and messages. The user can change them. They don't say who called whom, since
 * the user may change the direction as well.
 */
export const say = topic({
  logCall: {
    called: 'Call with {0}',
    texted: 'Text message with {0}',
    emailed: 'Email with {0}',
    callWith: 'Call with {0}',
    textWith: 'Text message with {0}',
    emailWith: 'Email with {0}',
  },
});
