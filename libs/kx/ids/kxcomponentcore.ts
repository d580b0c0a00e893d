export { BaseComponent, type SubIdLocator } from '../widget/baseComponent.ts';
export { createDynamicPropertyGetter, getDefaultOptions, setDefaultOptions } from '../widget/defaultOptions.ts';
export { createWidget, getWidget, getWidgets, removeNode, type WidgetType } from '../widget/elementWidgets.ts';
export type { WidgetCallback } from '../widget/events.ts';
export type { BaseOptions } from '../widget/optionOwner.ts';
export type { OptionChange, OptionFlags } from '../widget/options/flags.ts';
