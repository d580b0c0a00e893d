import { englishYes } from './textLocale.ts';
import { topic } from './translate.ts';

/** Labels that represent flags. On a card, "Yes" alone would be meaningless. */
export const say = topic({
  labels: {
    Critical: 'Critical',
    Owner: 'Owner',
    PRIMARY_OF: 'Main {0}',
    EXTERNAL_OF: 'External {0}',
    NO: 'No',
    YES: englishYes,
  },
});
