// Cards and styles that every strip needs.
import '../../card/index.ts';
import '../../../../shell/pageParts.css';
import './styles.css';
