import { Component, type ComponentChildren } from 'preact';
import { viewOfTemplate } from '../../binding/compiler.ts';
import { contextFor } from '../../binding/context.ts';
import { templateContext } from '../../binding/templateContext.ts';
import { untracked } from '../../observable/index.ts';
import { showNode } from '../existingNode.ts';
import { TemplateData } from './templateData.ts';

interface TemplateViewProps {
  /** The component's element: a template means what stands around that. */
  readonly element: Element;
  readonly template: HTMLTemplateElement;
  readonly data: unknown;
}

interface Shown {
  readonly template: HTMLTemplateElement;
  readonly data: TemplateData;
  readonly nodes: ComponentChildren;
  end(): void;
}

/** Shows a template of the page in the tree of a component, bound to the data by its expressions. */
export class TemplateView extends Component<TemplateViewProps> {
  #shown: Shown | undefined;

  override render(): ComponentChildren {
    const { template, data } = this.props;
    let shown = this.#shown;
    if (shown?.template !== template || !shown.data.update(data)) {
      shown?.end();
      shown = untracked(() => show(this.props));
      this.#shown = shown;
    }
    return shown.nodes;
  }

  override componentWillUnmount(): void {
    this.#shown?.end();
  }
}

function show({ element, template, data: given }: TemplateViewProps): Shown {
  const data = new TemplateData(given);
  const copy = viewOfTemplate(template).copy();
  const end = copy.bind(templateContext(contextFor(element) ?? {}, template, data.current));
  return { template, data, nodes: rootsOf(copy.content).map((node) => showNode(node)), end };
}

/** The renderer has to know each node at its level. Where they can change, an element of their own stands around them. */
function rootsOf(content: DocumentFragment): readonly Node[] {
  const roots = [...content.childNodes];
  if (!roots.some((node) => node instanceof Comment)) return roots;
  const container = document.createElement('span');
  container.style.display = 'contents';
  container.append(content);
  return [container];
}
