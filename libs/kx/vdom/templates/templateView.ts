import { Component, type ComponentChildren } from 'preact';
import { viewOfTemplate } from '../../binding/compiler.ts';
import { contextFor } from '../../binding/context.ts';
import { templateContext } from '../../binding/templateContext.ts';
import type { View } from '../../binding/view.ts';
import { untracked } from '../../observable/index.ts';
import { showNode } from '../existingNode.ts';
import { TemplateData } from './templateData.ts';

interface TemplateViewProps {
  /** Element of the component. The template can use its binding context. */
  readonly element: Element | null;
  readonly template: Node;
  readonly data: unknown;
}

interface ShownView {
  readonly view: View;
  readonly data: TemplateData;
  readonly nodes: ComponentChildren;
  end(): void;
}

/** Shows an application's template in the tree of a component, and binds its expressions to the data. */
export class TemplateView extends Component<TemplateViewProps> {
  #shown: ShownView | undefined;

  override render(): ComponentChildren {
    const { template, data } = this.props;
    const view = viewOfTemplate(template);
    let shown = this.#shown;
    if (shown?.view !== view || !shown.data.update(data)) {
      shown?.end();
      shown = untracked(() => show(view, this.props));
      this.#shown = shown;
    }
    return shown.nodes;
  }

  override componentWillUnmount(): void {
    this.#shown?.end();
  }
}

function show(view: View, { element, template, data: initialData }: TemplateViewProps): ShownView {
  const data = new TemplateData(initialData);
  const copy = view.copy();
  const outerContext = (element && contextFor(element)) ?? {};
  const context =
    template instanceof HTMLTemplateElement
      ? templateContext(outerContext, template, data.current)
      : // Expressions in a fragment refer to the members of `$data` by name.
        { ...outerContext, $data: data.current, $current: data.current };
  const end = copy.bind(context);
  return { view, data, nodes: rootsOf(copy.content).map((node) => showNode(node)), end };
}

/** Returns the top-level nodes, which the renderer must know. If they can change, wraps them in an element. */
function rootsOf(content: DocumentFragment): readonly Node[] {
  const roots = [...content.childNodes];
  if (!roots.some((node) => node instanceof Comment)) return roots;
  const container = document.createElement('span');
  container.style.display = 'contents';
  container.append(content);
  return [container];
}
