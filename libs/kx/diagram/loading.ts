import { Logger } from '../kernel/logger.ts';
import type { Id } from '../plx/component/contract.ts';
import { KeyAwareSet } from '../providers/keys/keyAwareSet.ts';
import type { DiagramData, DiagramDataSource } from '../providers/older/otherDataSources.ts';
import type { DiagramLinkOptions, DiagramNodeOptions } from './diagramOptions.ts';

export interface DiagramContent {
  readonly nodes: readonly DiagramNodeOptions[];
  readonly links: readonly DiagramLinkOptions[];
  /**
   * Answers of the data source. The source also reports them to the diagram as changes. The diagram ignores changes
   * whose data is in this set.
   */
  readonly answers?: ReadonlySet<unknown>;
  /** True if the content is empty because the data source could not be read. */
  readonly hasFailed?: boolean;
}

/** Loads the children of a container. Undefined if there are none. */
type LoadChildren = (
  node: DiagramNodeOptions,
) => PromiseLike<DiagramData<DiagramNodeOptions, DiagramLinkOptions> | undefined>;

interface LoadingRules {
  isOpen(id: Id): boolean;
  /** Whether to draw links to nodes in closed containers. These containers have to be loaded to find the nodes. */
  readonly loadsLinkEnds: boolean;
  /** False if there can't be anything to load. */
  mayHaveChildren(node: DiagramNodeOptions): boolean;
  readonly loadChildren: LoadChildren;
}

/** Collects ends of links that don't belong to a known node. */
class MissingEnds {
  readonly #knownIds = new KeyAwareSet<Id>();
  readonly #missingIds = new KeyAwareSet<Id>();

  get hasAny(): boolean {
    return this.#missingIds.size > 0;
  }

  addNode({ id }: DiagramNodeOptions): void {
    this.#knownIds.add(id);
    this.#missingIds.delete(id);
  }

  addLinks(links: readonly DiagramLinkOptions[]): void {
    for (const { startNode, endNode } of links) {
      for (const end of [startNode, endNode]) if (!this.#knownIds.has(end)) this.#missingIds.add(end);
    }
  }
}

/** A container that fails to load is drawn as closed, so that the user can try again. */
async function loadSafely(
  node: DiagramNodeOptions,
  load: LoadChildren,
): Promise<DiagramData<DiagramNodeOptions, DiagramLinkOptions> | undefined> {
  try {
    return (await load(node)) ?? {};
  } catch (error) {
    Logger.error('Diagram: Failed to load the nodes of a container:', node.id, error);
    return undefined;
  }
}

/** Copies the node, since it belongs to the application. Keeps the prototype, since rows can inherit their fields. */
const withNodes = (node: DiagramNodeOptions, nodes: readonly DiagramNodeOptions[]): DiagramNodeOptions =>
  Object.assign(Object.create(Object.getPrototypeOf(node)), node, { nodes, _itemData: node._itemData ?? node });

/**
 * Loads the children of open containers, level by level. Also loads closed containers as long as links end at unknown
 * nodes.
 */
export async function loadContent(content: DiagramContent, rules: LoadingRules): Promise<DiagramContent> {
  const links = [...content.links];
  const ends = new MissingEnds();
  const loaded = new Map<DiagramNodeOptions, readonly DiagramNodeOptions[]>();
  let level = content.nodes;
  const addNodesOfLevel = () => {
    // Also looks at deeper levels that are already loaded.
    for (let known = level; known.length > 0; known = known.flatMap(({ nodes }) => nodes ?? [])) {
      for (const node of known) ends.addNode(node);
    }
  };
  addNodesOfLevel();
  ends.addLinks(links);
  while (level.length > 0) {
    const nodesToLoad = level.filter(
      (node) =>
        !node.nodes && rules.mayHaveChildren(node) && (rules.isOpen(node.id) || (rules.loadsLinkEnds && ends.hasAny)),
    );
    // Must run before the requests, since sources may store the loaded nodes in their parents.
    const nextLevel = level.flatMap(({ nodes }) => nodes ?? []);
    const answers = await Promise.all(nodesToLoad.map((node) => loadSafely(node, rules.loadChildren)));
    for (const [index, node] of nodesToLoad.entries()) {
      const answer = answers[index];
      if (!answer) continue;
      loaded.set(node, answer.nodes ?? []);
      nextLevel.push(...(answer.nodes ?? []));
      links.push(...(answer.links ?? []));
    }
    level = nextLevel;
    addNodesOfLevel();
    ends.addLinks(answers.flatMap((answer) => answer?.links ?? []));
  }
  const addLoadedNodes = (nodes: readonly DiagramNodeOptions[]): readonly DiagramNodeOptions[] =>
    nodes.map((node) => {
      const childNodes = loaded.get(node) ?? node.nodes;
      return childNodes ? withNodes(node, addLoadedNodes(childNodes)) : node;
    });
  return { nodes: loaded.size > 0 ? addLoadedNodes(content.nodes) : content.nodes, links };
}

/** Loads the nodes and links of a data source. */
export async function loadFromSource(
  source: DiagramDataSource<DiagramNodeOptions, DiagramLinkOptions>,
  rules: Pick<LoadingRules, 'isOpen' | 'loadsLinkEnds'>,
): Promise<DiagramContent> {
  const answers = new Set<unknown>();
  const loadChildren = async (node?: DiagramNodeOptions) => {
    const answer = await source.getData(node);
    answers.add(answer);
    return answer;
  };
  let top: DiagramData<DiagramNodeOptions, DiagramLinkOptions> | undefined;
  try {
    top = (await loadChildren()) ?? {};
  } catch (error) {
    Logger.error('Diagram: Failed to load the nodes and links:', error);
  }
  const content = await loadContent(
    { nodes: top?.nodes ?? [], links: top?.links ?? [] },
    {
      ...rules,
      mayHaveChildren: (node) => source.getChildCount(node) !== 0,
      loadChildren,
    },
  );
  return { ...content, answers, hasFailed: !top };
}
