import { topic } from './translate.ts';

/** Default subjects of logged calls, emails and messages. The user can change them. */
export const say = topic({
  logCall: {
    called: 'Called {0}',
    texted: 'Texted {0}',
    emailed: 'Emailed {0}',
    callWith: 'Call with {0}',
    textWith: 'Text message with {0}',
    emailWith: 'Email with {0}',
  },
});
