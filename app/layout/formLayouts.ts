import type { model } from 'vkcore';
import { buildChildPage, loadChildSource } from './childLayouts.ts';
import { type LayoutDefinition, ViewTypes } from './definition.ts';
import { buildPage } from './getLayout.ts';
import { isTrueFor, loadSource } from './layoutSource.ts';
import type { LayoutTemplate } from './layoutTemplate.ts';
import { selectLayout } from './select.ts';

type Row = model.Row;

/** Forms of an object type, or of one of its child collections. Any changed value can select another form. */
export class FormLayouts {
  #chosen: { readonly layout: LayoutDefinition; readonly sections: LayoutTemplate } | undefined;

  private constructor(
    private readonly find: (row: Row, childValues?: Row['currentValues']) => LayoutDefinition | undefined,
    private readonly build: (layout: LayoutDefinition) => LayoutTemplate,
  ) {}

  /** Rejects with "VKM-101" or "VKM-201". */
  static async load(objectType: string, childName?: string): Promise<FormLayouts> {
    const source = childName
      ? await loadChildSource(objectType, childName, ViewTypes.EDIT)
      : await loadSource(objectType, ViewTypes.EDIT);
    const { feature, audience } = source;
    const views = childName ? (feature.children.get(childName) ?? []) : feature.views;
    return new FormLayouts(
      (row, childValues) => selectLayout(views, ViewTypes.EDIT, audience, isTrueFor(row, childValues)),
      (layout) => (childName ? buildChildPage(source, layout, childName) : buildPage(source, layout)),
    );
  }

  /**
   * Returns the form's sections. They stay the same objects while the values select the same layout. Undefined if no
   * layout matches.
   */
  choose(row: Row, childValues?: Row['currentValues']): LayoutTemplate | undefined {
    const layout = this.find(row, childValues);
    if (layout !== this.#chosen?.layout) {
      this.#chosen = layout?.fieldSets && { layout, sections: this.build(layout) };
    }
    return this.#chosen?.sections;
  }
}
