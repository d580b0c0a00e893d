import { Config } from 'kxs/kxconfig';
import { cards } from '../../../../i18n/cards.ts';
import '../../card/index.ts';
import '../../../../shell/pageParts.css';
import '../summaryTexts.ts';
import './styles.css';

// The cards, texts and styles that every strip needs.
void Config.addStrings({ root: cards });
