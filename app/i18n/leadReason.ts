import { say as formsTexts } from './forms.ts';
import { extendTopics } from './translate.ts';

/** Texts for rejecting and retiring a lead. */
export const say = extendTopics([formsTexts], {
  leadReason: {
    COMMENT: 'Comment',
    REASON: 'Reason',
    REJECT: 'Reject',
    REJECT_TITLE: 'Reject lead',
    RETIRE: 'Retire',
    RETIRE_TITLE: 'Retire lead',
  },
});
