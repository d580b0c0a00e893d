import { topic } from './translate.ts';

/** Texts for rejecting and retiring a lead. */
export const say = topic({
  leadReason: {
    COMMENT: 'Comment',
    REASON: 'Reason',
    REJECT: 'Reject',
    REJECT_TITLE: 'Reject lead',
    RETIRE: 'Retire',
    RETIRE_TITLE: 'Retire lead',
  },
});
