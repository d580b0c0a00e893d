/*
 * Wraps defineComponent so that elements defined through it share one translation bundle map. The
 * map holds the loader function itself, not its result, so creating the map doesn't start loading
 * any texts.
 */
import type { ElementDeclaration } from 'kxs/kxelement';
import { defineComponent, type PropsOf } from 'kxs/kxvcomponent';
import type { ComponentChildren, ComponentClass } from 'preact';
import { componentTextsId, loadComponentTexts } from 'vdom-components/translationBundle';

const translationBundleMap = { [componentTextsId]: loadComponentTexts };

/** Defines an element of the pack, which loads the texts of `vdom-components`. */
export function definePackElement<Declared extends ElementDeclaration, Props extends object = PropsOf<Declared>>(
  declaration: Declared,
  component: ComponentClass<Props> | ((props: Props) => ComponentChildren),
) {
  return defineComponent(declaration, component, translationBundleMap);
}
