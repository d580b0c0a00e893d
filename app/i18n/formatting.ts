import { englishYes } from './textLocale.ts';
import { topic } from './translate.ts';

/** What stands for flags. On a card, the yes alone would say nothing. */
export const say = topic({
  labels: {
    Critical: 'Critical',
    Owner: 'Owner',
    PRIMARY_OF: 'Primary {0}',
    EXTERNAL_OF: 'External {0}',
    NO: 'No',
    YES: englishYes,
  },
});
