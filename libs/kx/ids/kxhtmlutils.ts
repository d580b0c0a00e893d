export { HtmlUtils } from '../kernel/html.ts';
