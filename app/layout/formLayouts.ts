import type { model } from 'vkcore';
import { buildChildPage, loadChildSource } from './childLayouts.ts';
import { type LayoutDefinition, ViewTypes } from './definition.ts';
import { buildPage } from './getLayout.ts';
import { isTrueFor, loadSource } from './layoutSource.ts';
import type { LayoutTemplate } from './layoutTemplate.ts';
import { selectLayout } from './select.ts';

type Row = model.Row;

/**
 * All forms of an object type, or of one of its child collections. Which one is used depends on the record's values, so
 * any change can select another form.
 */
export class FormLayouts {
  #currentForm: { readonly layout: LayoutDefinition; readonly sections: LayoutTemplate } | undefined;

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
   * Returns the sections of the form for these values. As long as the same layout matches, they stay the same objects.
   * Undefined if no layout matches.
   */
  choose(row: Row, childValues?: Row['currentValues']): LayoutTemplate | undefined {
    const layout = this.find(row, childValues);
    if (layout !== this.#currentForm?.layout) {
      this.#currentForm = layout?.fieldSets && { layout, sections: this.build(layout) };
    }
    return this.#currentForm?.sections;
  }
}
