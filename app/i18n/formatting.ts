import { englishYes } from './textLocale.ts';
import { topic } from './translate.ts';

/** Texts for flags. Cards show a label instead of a flag's value, since "Yes" alone would be meaningless. */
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
