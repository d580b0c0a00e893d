/*
 * Connects the gantt component to the `kx-gantt` element. Items from the data providers pass
 * through `arrange`, which yields rows either from rows that list their tasks or from tasks
 * grouped into rows. Events of the component come back through `_HandleEvent`, which updates
 * options and notifies the application. Expanding a row takes longer: its children are fetched
 * first, and only then does the key set change and the gantt render. Loading the module also adds
 * the texts and defines the widget.
 */
import type { ElementOf } from '../../../elements/element.ts';
import { Config } from '../../../kernel/l10n/config.ts';
import { Logger } from '../../../kernel/logger.ts';
import { isPlainRecord } from '../../../kernel/plainRecord.ts';
import type { BindingTemplateEngine } from '../../../kernel/templateEngine.ts';
import {
  type ChildStyleClasses,
  type DataConfigs,
  type RendererOption,
  StyleProcessor,
} from '../../../plx/base/index.ts';
import type { ComponentEvent, EventCallback } from '../../../plx/component/contract.ts';
import type { Context } from '../../../plx/scene/context.ts';
import type { NoClonePaths } from '../../../plx/util/jsonUtils.ts';
import { DataProviderFeatureChecker } from '../../../providers/featureChecker.ts';
import { AllKeySetImpl, type KeySet, KeySetImpl } from '../../../providers/keys/keySet.ts';
import type { SubIdLocator } from '../../../widget/baseComponent.ts';
import { defineWidget, type OptionsOf } from '../../../widget/bridge/defineWidget.ts';
import { type TemplateItem, toTemplateItems } from '../../elements/itemFields.ts';
import { TimeWidget } from '../../elements/timeWidget.ts';
import { Gantt } from '../gantt.ts';
import { noClonePaths } from '../ganttDefaults.ts';
import { strings } from '../ganttTexts.ts';
import { kxGantt } from './ganttProperties.ts';
import { completeRows, groupTasks, type TaskRow } from './toRows.ts';

type Locator = SubIdLocator & Readonly<Record<string, unknown>>;

/** Converts a part's locator, which tests of applications use, to the component's name for it. */
function locatorToSubId({ subId, rowIndex, index }: Locator): string | undefined {
  // A taskbar needs two indexes, its row and its position in that row: `rowIndex` 0 and `index` 1
  // give `taskbar[0][1]`. The other indexed parts need one, and an unknown part gives undefined.
  switch (subId) {
    case 'kx-gantt-taskbar':
      return `taskbar[${rowIndex}][${index}]`;
    case 'kx-gantt-row-label':
      return `rowLabel[${index}]`;
    case 'kx-gantt-dependency':
      return `dependency[${index}]`;
    case 'kx-gantt-tooltip':
      return 'tooltip';
    default:
      return undefined;
  }
}

/**
 * The reverse of `locatorToSubId`: `taskbar[0][1]` with the indexes 0 and 1 gives `rowIndex` 0 and
 * `index` 1. An unknown name gives an empty `subId` instead of undefined, as callers expect a
 * locator.
 */
function subIdToLocator(subId: string, [first, second]: readonly number[]): Locator {
  if (subId.startsWith('taskbar')) return { subId: 'kx-gantt-taskbar', rowIndex: first, index: second };
  if (subId.startsWith('rowLabel')) return { subId: 'kx-gantt-row-label', index: first };
  if (subId.startsWith('dependency')) return { subId: 'kx-gantt-dependency', index: first };
  return subId === 'tooltip' ? { subId: 'kx-gantt-tooltip' } : { subId: '' };
}

/**
 * Accepts both kinds of key set. For anything else, such as undefined, `#fetchChildren` loads
 * nothing.
 */
const isKeySet = (value: unknown): value is KeySet => value instanceof KeySetImpl || value instanceof AllKeySetImpl;

type ExpandEvent = Extract<ComponentEvent, { readonly type: 'expand' | 'collapse'; readonly rowData: unknown }>;

// Runs once, when the module is loaded. A failure is only logged, so the widget is still defined.
Config.addStrings({ root: { 'kx-kxGantt': strings } }).catch((error: unknown) =>
  Logger.error('Failed to add the texts of gantts:', error),
);

/** Draws rows of tasks from data providers, and reports user actions. */
export class KxGantt extends TimeWidget<OptionsOf<typeof kxGantt>, Gantt> {
  static override readonly widgetName = 'kxGantt';
  static override readonly defaults = kxGantt.defaults;

  protected override _CreatePlxComponent(context: Context, callback: EventCallback): Gantt {
    return new Gantt(context, callback);
  }

  protected override _GetComponentStyleClasses(): readonly string[] {
    return [...super._GetComponentStyleClasses(), 'kx-gantt'];
  }

  protected override _GetChildStyleClasses(): ChildStyleClasses {
    // Pairs a style class with the path of the option that holds the matching text style.
    const textStyleOf = (name: string) => ({ path: `styleDefaults/${name}`, property: StyleProcessor.TEXT });
    return {
      ...super._GetChildStyleClasses(),
      'kx-gantt-major-axis-label': textStyleOf('majorAxisLabelStyle'),
      'kx-gantt-minor-axis-label': textStyleOf('minorAxisLabelStyle'),
      'kx-gantt-row-label': textStyleOf('rowLabelStyle'),
      'kx-gantt-task-label': textStyleOf('taskLabelStyle'),
      'kx-gantt-no-data-message': { path: '_statusMessageStyle', property: StyleProcessor.TEXT },
    };
  }

  protected override _GetComponentNoClonePaths(): NoClonePaths {
    return { ...super._GetComponentNoClonePaths(), ...noClonePaths };
  }

  protected override _GetComponentDeferredDataPaths(): Readonly<Record<string, readonly string[]>> {
    return { root: ['rowData', 'taskData', 'dependencyData'] };
  }

  protected override _GetSimpleDataProviderConfigs(): DataConfigs {
    const getExpanded = () => this.#getExpanded();
    // A getter, because rows are read again long after this record was created.
    const tree = {
      get expandedKeySet() {
        return getExpanded();
      },
    };
    // Copies the descriptor of `expandedKeySet` instead of spreading `tree`. Spreading would call
    // the getter once and freeze its value, so rows read later would miss what was expanded since.
    const createConfig = (
      templateName: string,
      templateElementName: string,
      resultPath: string,
      derived: readonly string[],
    ) =>
      Object.defineProperties(
        { templateName, templateElementName, resultPath, derivedTemplates: derived },
        Object.getOwnPropertyDescriptors(tree),
      );
    // Tasks and rows both end up in `rows`, so the component sees one structure whichever provider
    // the application uses.
    return {
      dependencyData: {
        templateName: 'dependencyTemplate',
        templateElementName: 'kx-gantt-dependency',
        resultPath: 'dependencies',
      },
      taskData: createConfig('taskTemplate', 'kx-gantt-task', 'rows', ['rowTemplate']),
      rowData: createConfig('rowMappingTemplate', 'kx-gantt-row', 'rows', [
        'taskMappingTemplate',
        'referenceObjectMappingTemplate',
      ]),
    };
  }

  protected override _GetComponentRendererOptions(): readonly RendererOption[] {
    return [
      { path: 'tooltip/renderer', slot: 'tooltipTemplate' },
      { path: 'rowAxis/label/renderer', slot: 'rowLabelTemplate' },
      { path: 'taskContent/renderer', slot: 'taskContentTemplate' },
      { path: 'dependencyContent/renderer', slot: 'dependencyContentTemplate' },
    ];
  }

  protected override arrange(
    dataProperty: string,
    items: readonly TemplateItem[],
    engine: BindingTemplateEngine | undefined,
    isTree: boolean,
  ): unknown {
    // Dependencies are already in their final form. Rows still need their tasks and reference
    // objects made from templates, and plain tasks need rows around them. Only the latter case
    // depends on `isTree`.
    if (dataProperty === 'dependencyData') return items;
    if (dataProperty === 'rowData') return completeRows(items, this.#createPartMakers(engine));
    return groupTasks(items, isTree, (row) => this.#makeRow(row, engine));
  }

  protected override _HandleEvent(event: ComponentEvent): void {
    if (event.type === 'move' && 'taskContexts' in event) {
      // The type is already the name of the triggered event, so the detail holds just the
      // remaining fields.
      const { type: _, ...detail } = event;
      this._trigger('move', null, detail);
    } else if (event.type === 'resize' && 'taskContexts' in event) {
      const { taskContexts, value, start, end, typeDetail } = event;
      // `type` of the component's event says that it is a resize, so the kind of resize travels as
      // `typeDetail` and gets its public name here.
      this._trigger('resize', null, { taskContexts, value, start, end, type: typeDetail });
    } else if (event.type === 'scrollPositionChange') {
      const { y, rowIndex, offsetY } = event;
      // The option is updated before the event is triggered, so a listener that reads it finds the
      // new position.
      this._UserOptionChange('scrollPosition', { y, rowIndex, offsetY });
      this._trigger('scrollPositionChange', null, { y, rowIndex, offsetY });
    } else if ((event.type === 'expand' || event.type === 'collapse') && 'rowData' in event) {
      // Events without `rowData` fall through to the base class, even if their type is `expand` or
      // `collapse`.
      this.#toggleRow(event);
    } else super._HandleEvent(event);
  }

  protected override _ConvertLocatorToSubId(locator: SubIdLocator): string | undefined {
    return locatorToSubId(locator);
  }

  protected override _ConvertSubIdToLocator(subId: string): SubIdLocator {
    return subIdToLocator(subId, this._GetIndexPath(subId));
  }

  #getExpanded(): KeySet {
    // Without the option, no row counts as expanded.
    return this.option('expanded') ?? new KeySetImpl();
  }

  /** Loads the children of a row before it expands. If that fails, the row stays collapsed. */
  #toggleRow(event: ExpandEvent): void {
    const { type, rowData, itemData } = event;
    const row = isPlainRecord(rowData) ? rowData : {};
    // The provider identifies a task by its own key, not by its `rowId`.
    const [task] = this.store.read('rowData') ? [] : toTemplateItems(row.tasks);
    // Uses `??` because a key can be 0. With `rowData` there is no `task`, and the row's own id is
    // the key. With `taskData`, a task with id 0 and `rowId` "north" gives 0, not "north".
    const key = task?.id ?? row.id;
    // Runs at once for a collapse, but after loading for an expansion, so it reads the key set
    // afresh.
    const applyChange = () => {
      // In the meantime, other rows may have been expanded, or even this one.
      const expanded = this.#getExpanded();
      // Two quick clicks on a row start two loads. The first to finish adds the key, and the
      // second finds it present, so it triggers no further event and just makes the gantt ready
      // again.
      if (expanded.has(key) === (type === 'expand')) {
        this._MakeReady();
        return;
      }
      this._UserOptionChange('expanded', type === 'expand' ? expanded.add([key]) : expanded.delete([key]));
      this._Render();
      const id = 'id' in event ? { id: event.id } : {};
      // Only an expansion reports the `id`, and only if the component's event has one.
      this._trigger(type, null, type === 'expand' ? { rowData, ...id, itemData } : { rowData, itemData });
    };
    // Collapsing needs no data, so there is nothing to wait for.
    if (type === 'collapse') {
      applyChange();
      return;
    }
    // From here on the gantt counts as busy, so a failed load has to call `_MakeReady` as well.
    this._NotReady();
    // The error handler is the second argument of `then`, so it reports failed loads but not
    // errors thrown by `applyChange`.
    this.#fetchChildren(key, event.expanded).then(applyChange, (error: unknown) => {
      Logger.error('Failed to load the child rows of a gantt:', error);
      this._MakeReady();
    });
  }

  /**
   * Being async, it turns an exception thrown by the provider into a rejection, which `#toggleRow`
   * handles.
   */
  async #fetchChildren(parentKey: unknown, expanded: unknown): Promise<void> {
    const name = this.store.read('rowData') ? 'rowData' : 'taskData';
    const provider = this.store.read(name);
    // A provider without a hierarchy has nothing to load. The promise still resolves, so the row
    // is marked as expanded all the same.
    if (!DataProviderFeatureChecker.isTreeDataProvider(provider) || !isKeySet(expanded)) return;
    // Takes the key set from the event, because the `expanded` option changes only after loading.
    await this._getFetchDataHandler(name)(provider, expanded, undefined, parentKey);
    // Rebuilds the rows, which now include the new ones.
    this._TemplateHandler.setComponentResults(name, undefined);
  }

  #createPartMakers(engine: BindingTemplateEngine | undefined) {
    const createMaker = (slot: string, elementName: string) => {
      // Looked up once per maker, and then used for the entries of all rows.
      const template = this._TemplateHandler.getTemplate(slot);
      return (entry: unknown, index: number, row: TemplateItem): TemplateItem | undefined => {
        if (!template || !engine) return undefined;
        // The row's id keeps keys of different rows apart: the third entry of row 1 gets `1_2`.
        const key = `${row.id}_${index}`;
        // Through `rowData`, a task template can read fields of its row, such as
        // `task.rowData.customer`.
        const context = { data: entry, key, index, componentElement: this._getRootElement(), rowData: row._itemData };
        return this._TemplateHandler.processNodeTemplate('rowData', engine, template, elementName, context, key);
      };
    };
    return {
      makeTask: createMaker('taskMappingTemplate', 'kx-gantt-task'),
      makeReferenceObject: createMaker('referenceObjectMappingTemplate', 'kx-gantt-reference-object'),
    };
  }

  #makeRow({ id, index, tasks, parents }: TaskRow, engine: BindingTemplateEngine | undefined): TemplateItem {
    // Gives the row template each task with its data, key and ancestors. The last ancestor is the
    // direct parent; at the top level `parentData` is empty and `parentKey` is null.
    const extraContext = {
      tasks: tasks.map((task, at) => ({
        data: task._itemData,
        index: at,
        key: task.id,
        parentData: parents.map((parent) => parent._itemData),
        parentKey: parents.at(-1)?.id ?? null,
      })),
    };
    const group = { id, index, items: tasks };
    // Falls back to an empty item, so that `groupTasks` gets an object for each row.
    return this.describeGroup('rowTemplate', 'kx-gantt-row', 'taskData', engine, group, extraContext) ?? {};
  }
}

defineWidget(kxGantt, KxGantt);

export type KxGanttElement = ElementOf<typeof kxGantt, KxGantt>;

/**
 * Lets TypeScript infer the element's type from its tag name, as in
 * `document.createElement('kx-gantt')`.
 */
declare global {
  interface HTMLElementTagNameMap {
    'kx-gantt': KxGanttElement;
  }
}
