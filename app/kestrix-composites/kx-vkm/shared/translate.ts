export { translate, translateLabelId } from '../../../i18n/translate.ts';
