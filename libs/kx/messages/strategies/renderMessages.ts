import { cleanHtml, isHTMLContent } from '../../kernel/dom/cleanHtml.ts';
import { Translations } from '../../kernel/l10n/translations.ts';
import { ThemeUtils } from '../../kernel/theme/themeUtils.ts';
import { Message, type MessageRecord, type SeverityLevel } from '../../locale/message.ts';
import '../message/message.css';
import './messages.css';

const { CONFIRMATION, INFO, WARNING, ERROR, FATAL } = Message.SEVERITY_LEVEL;

const severities: Readonly<Record<SeverityLevel, { readonly name: string; readonly look: string }>> = {
  [CONFIRMATION]: { name: 'confirmation', look: 'confirmation' },
  [INFO]: { name: 'info', look: 'info' },
  [WARNING]: { name: 'warning', look: 'warning' },
  [ERROR]: { name: 'error', look: 'error' },
  [FATAL]: { name: 'fatal', look: 'error' },
};

function make(name: string, className: string, ...content: readonly (Node | string)[]): HTMLElement {
  const element = document.createElement(name);
  element.className = className;
  element.append(...content);
  return element;
}

function showsSummaries(): boolean {
  return (
    ThemeUtils.parseJSONFromFontFamily('kx-messaging-popup-option-defaults')?.messageSummaryOptionDefault === 'header'
  );
}

/** Creates a node from plain text or from markup, which is sanitized. */
export function renderText(text: string): Node {
  return isHTMLContent(text) ? cleanHtml(text) : document.createTextNode(text);
}

function renderMessage({ summary, detail, severity }: MessageRecord): HTMLElement {
  const { name, look } = severities[Message.getSeverityLevel(severity)];
  const title = Translations.getTranslatedString(`kx-message.${name}`);
  const icon = make('span', `kx-component-icon vkm-icon kx-message-status-icon kx-message-${look}-icon`);
  icon.role = 'img';
  icon.title = title;
  const content = make('span', 'kx-message-content');
  // Without a detail, only the summary can say what is wrong.
  if (showsSummaries() || !detail) content.append(make('div', 'kx-message-summary', summary || title));
  if (detail) content.append(make('div', 'kx-message-detail', renderText(detail)));
  return make('div', `kx-message kx-message-${look}`, icon, content);
}

/** Renders the messages of a form control, most severe first. */
export function renderMessages(messages: readonly MessageRecord[]): readonly HTMLElement[] {
  const levelOf = ({ severity }: MessageRecord) => Message.getSeverityLevel(severity);
  return messages.toSorted((one, other) => levelOf(other) - levelOf(one)).map(renderMessage);
}

/**
 * Whether an element already has this content. Replacing it with the same content would make screen readers repeat it.
 */
export function hasContent({ childNodes }: Element, content: readonly Node[]): boolean {
  return childNodes.length === content.length && content.every((node, at) => node.isEqualNode(childNodes[at] ?? null));
}
