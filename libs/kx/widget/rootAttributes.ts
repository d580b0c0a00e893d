/*
 * Adds classes to those the root already has and sets the other attributes. A style is only logged
 * as an error, while names other than "id" are still set as attributes before the function throws.
 */
import { Logger } from '../kernel/logger.ts';

/** Sets attributes that the application has specified for the outermost element of a widget. */
export function setRootAttributes(root: HTMLElement, attributes: Readonly<Record<string, unknown>>): void {
  const { class: classes = '', style, ...others } = attributes;
  // Without the filter, surrounding spaces would give empty names, for which classList.add throws.
  root.classList.add(...String(classes).split(/\s+/).filter(Boolean));
  if (style !== undefined) {
    Logger.error(
      `The rootAttributes.style option violates the recommended
          Content Security Policy which disallows inline styles and is therefore ignored.
          Use the rootAttributes.class option instead.`,
    );
  }
  for (const [name, value] of Object.entries(others)) root.setAttribute(name, String(value));
  const unsupported = Object.keys(others).filter((name) => name !== 'id');
  if (unsupported.length > 0) {
    throw new Error(`Unsupported values passed to rootAttributes option: ${unsupported.join(',')}`);
  }
}
