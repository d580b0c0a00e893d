import { Config } from 'kxs/kxconfig';
import { recordCard } from '../../../i18n/recordCard.ts';
import './styles.css';

// The texts and the styles that all kinds of cards have in common.
void Config.addStrings({ root: recordCard });
