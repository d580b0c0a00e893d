import { HtmlUtils } from '../kernel/html.ts';

/** A template, the id of an element in the page, or a name in `stringTemplates`. */
export type TemplateSource = HTMLTemplateElement | string;

/** Markup of templates that aren't in the page, by name. */
export const stringTemplates = new Map<string, string>();

const templatesByMarkup = new Map<string, HTMLTemplateElement>();

export function findTemplate(source: TemplateSource): HTMLTemplateElement {
  if (typeof source !== 'string') return source;
  const element = document.getElementById(source);
  if (element instanceof HTMLTemplateElement) return element;
  const markup = element?.innerHTML ?? stringTemplates.get(source);
  if (markup === undefined) throw new Error(`Template not found: "${source}"`);
  let template = templatesByMarkup.get(markup);
  if (!template) {
    template = document.createElement('template');
    template.content.append(...HtmlUtils.stringToNodeArray(markup));
    templatesByMarkup.set(markup, template);
  }
  return template;
}
