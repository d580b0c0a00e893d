/*
 * Keeps element metadata by widget name and answers lookups with the widget class and its
 * read-only options. A lookup succeeds only after the metadata was remembered, and a later
 * registration under the same name replaces the earlier one.
 */
import type { WidgetElementMetadata } from './bridge/metadata.ts';
import type { WidgetType } from './elementWidgets.ts';
import { isWidgetClass, type WidgetClass } from './widgetClasses.ts';

interface KnownWidget {
  readonly type: WidgetType & WidgetClass;
  /** Options that only the widget itself can write. */
  readonly readOnly: ReadonlySet<string>;
}

/** Metadata of all loaded elements, by the names of their widgets. */
const metadataByWidget = new Map<string, WidgetElementMetadata>();

export function rememberWidgetType(metadata: WidgetElementMetadata): void {
  const { _WIDGET: type } = metadata.extension;
  if (isWidgetClass(type)) metadataByWidget.set(type.widgetName, metadata);
}

export function findWidgetType(name: string): KnownWidget | undefined {
  // For an unknown name, the empty object leaves the type undefined, which ends the lookup below.
  const { extension, properties = {} } = metadataByWidget.get(name) ?? {};
  const type = extension?._WIDGET;
  if (!isWidgetClass(type)) return undefined;
  // An option goes by its _OPTION name if the property has one, otherwise by the property's name.
  const readOnly = Object.entries(properties).flatMap(([option, property]) =>
    property.readOnly ? [property.extension?._OPTION ?? option] : [],
  );
  return { type, readOnly: new Set(readOnly) };
}
