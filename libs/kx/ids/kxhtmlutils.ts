export { cleanMarkup } from '../kernel/cleanMarkup.ts';
export { HtmlUtils } from '../kernel/html.ts';
