import { topic } from './translate.ts';

/** What a logged call, mail or message is called until the user gives it another name. */
export const say = topic({
  logCall: {
    called: 'Called {0}',
    texted: 'Texted {0}',
    emailed: 'Emailed {0}',
    callWith: 'Call with {0}',
    textWith: 'Text message with {0}',
    emailWith: 'E-mail with {0}',
  },
});
