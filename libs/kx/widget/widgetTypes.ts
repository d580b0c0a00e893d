import type { WidgetElementMetadata } from './bridge/metadata.ts';
import type { WidgetType } from './elementWidgets.ts';
import { isWidgetClass, type WidgetClass } from './widgetClasses.ts';

interface KnownWidget {
  readonly type: WidgetType & WidgetClass;
  /** Options that only the widget itself writes. */
  readonly readOnly: ReadonlySet<string>;
}

/** By name, the widgets of all elements that the page has loaded. */
const known = new Map<string, KnownWidget>();

export function rememberWidgetType({ extension, properties = {} }: WidgetElementMetadata): void {
  const { _WIDGET: type } = extension;
  if (!isWidgetClass(type)) return;
  const readOnly = Object.entries(properties).flatMap(([name, property]) =>
    property.readOnly ? [property.extension?._OPTION ?? name] : [],
  );
  known.set(type.widgetName, { type, readOnly: new Set(readOnly) });
}

export const findWidgetType = (name: string): KnownWidget | undefined => known.get(name);
