/*
 * Turns message records into DOM elements with a status icon, a summary and a detail, and loads
 * the styles they need. Callers render a list, then can compare the result with what an element
 * already contains and leave it alone if nothing changed.
 */
import { cleanHtml, isHTMLContent } from '../../kernel/dom/cleanHtml.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import { Message, type MessageRecord, type SeverityLevel } from '../../locale/message.ts';
import '../message/message.css';
import './messages.css';

const { CONFIRMATION, INFO, WARNING, ERROR, FATAL } = Message.SEVERITY_LEVEL;

/**
 * Fatal messages have their own translated title but share the look of errors.
 */
const severities: Readonly<Record<SeverityLevel, { readonly name: string; readonly cssName: string }>> = {
  [CONFIRMATION]: { name: 'confirmation', cssName: 'confirmation' },
  [INFO]: { name: 'info', cssName: 'info' },
  [WARNING]: { name: 'warning', cssName: 'warning' },
  [ERROR]: { name: 'error', cssName: 'error' },
  [FATAL]: { name: 'fatal', cssName: 'error' },
};

/**
 * Strings are appended as text nodes, so markup in them isn't interpreted.
 */
function createElement(name: string, className: string, ...content: readonly (Node | string)[]): HTMLElement {
  const element = document.createElement(name);
  element.className = className;
  element.append(...content);
  return element;
}

function showsSummaries(): boolean {
  // The theme passes its defaults as JSON in a font family. If there are none, summaries are
  // hidden.
  return (
    ThemeUtils.parseJSONFromFontFamily('kx-messaging-popup-option-defaults')?.messageSummaryOptionDefault === 'header'
  );
}

/** Creates a node from plain text or from markup, which is sanitized. */
export function renderText(text: string): Node {
  return isHTMLContent(text) ? cleanHtml(text) : document.createTextNode(text);
}

function renderMessage({ summary, detail, severity }: MessageRecord): HTMLElement {
  const { name, cssName } = severities[Message.getSeverityLevel(severity)];
  const title = Translations.getTranslatedString(`kx-message.${name}`);
  const icon = createElement('span', `kx-component-icon vkm-icon kx-message-status-icon kx-message-${cssName}-icon`);
  icon.role = 'img';
  icon.title = title;
  // With summaries off, a message with summary "Long" and a detail shows just the detail, and
  // without the detail it shows "Long". If the summary is empty too, the translated severity name
  // takes its place.
  const content = createElement('span', 'kx-message-content');
  // Without a detail, only the summary can say what is wrong.
  if (showsSummaries() || !detail) content.append(createElement('div', 'kx-message-summary', summary || title));
  // Only the detail may contain markup. The summary is appended as plain text.
  if (detail) content.append(createElement('div', 'kx-message-detail', renderText(detail)));
  return createElement('div', `kx-message kx-message-${cssName}`, icon, content);
}

/** Renders the messages of a form control, most severe first. */
export function renderMessages(messages: readonly MessageRecord[]): readonly HTMLElement[] {
  const levelOf = ({ severity }: MessageRecord) => Message.getSeverityLevel(severity);
  // Sorts a copy, so the caller's list keeps its order. The sort is stable, so messages of equal
  // severity stay in the order given.
  return messages.toSorted((one, other) => levelOf(other) - levelOf(one)).map(renderMessage);
}

/**
 * Whether an element already has this content. Replacing it with the same content would make screen readers repeat it.
 */
export function hasContent({ childNodes }: Element, content: readonly Node[]): boolean {
  // Compares structure, attributes and text rather than identity, so freshly rendered nodes can
  // match old ones. The lengths are compared first, because otherwise extra old nodes would go
  // unnoticed.
  return (
    childNodes.length === content.length && content.every((node, index) => node.isEqualNode(childNodes[index] ?? null))
  );
}
