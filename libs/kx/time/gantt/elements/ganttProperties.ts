import { element } from '../../../elements/element.ts';
import { anything, list, number, object, oneOf, onlyBound, record, string } from '../../../elements/property.ts';
import { plxMethods } from '../../../plx/base/index.ts';
import type { DataProvider } from '../../../providers/contract.ts';
import { ExpandedKeySet, type KeySet } from '../../../providers/keys/keySet.ts';
import { timeProperties } from '../../elements/timeWidget.ts';
import { strings } from '../ganttTexts.ts';
import { attributeLook, baselineLook, progressLook, taskLook } from './itemElements.ts';

const renderer = record({ renderer: onlyBound<(context: object) => unknown>() });
const onOff = oneOf('on', 'off');
const visibility = oneOf('visible', 'hidden');
const ability = oneOf('enabled', 'disabled');
const format = record({ converter: object() });

const axis = record({
  /** Name of a scale, or a custom scale. */
  scale: anything(),
  converter: object(),
  /** Coarsest first. Without it, the user can't zoom to other scales. */
  zoomOrder: list(anything()),
  height: number,
});

export const kxGantt = element(
  'kx-gantt',
  {
    ...timeProperties,
    /** Rows that list their tasks, described by "rowMappingTemplate" and "taskMappingTemplate". */
    rowData: object<DataProvider>(),
    /** Tasks, described by "taskTemplate". Tasks with the same `rowId` share a row. */
    taskData: object<DataProvider>(),
    dependencyData: object<DataProvider>(),
    majorAxis: axis.or({}).writeback(),
    minorAxis: axis.or({}).writeback(),
    axisPosition: oneOf('top', 'bottom').or('top'),
    dependencyContent: renderer.or({}),
    dependencyLineShape: oneOf('rectilinear', 'straight').or('rectilinear'),
    /**
     * Whether users can move tasks and change their start and end. The application has to update its data when it's
     * notified.
     */
    dnd: record({
      move: record({ tasks: ability }),
      resize: record({ tasks: ability }),
      drag: record({ tasks: object(), taskResizeHandles: object() }),
      drop: record({ rows: object() }),
    }).or({}),
    dragMode: oneOf('pan', 'select').or('pan'),
    /** Expanded rows of a hierarchy. */
    expanded: object<KeySet>().or(new ExpandedKeySet()).writeback(),
    gridlines: record({ horizontal: visibility, vertical: visibility }).or({}),
    rowAxis: record({ rendered: onOff, width: string, maxWidth: string, label: renderer }).or({}),
    rowDefaults: record({ height: number }).or({}),
    scrollPosition: record({ y: number, rowIndex: number, offsetY: number }).or({}).writeback(),
    scrollbars: record({ horizontal: onOff, vertical: onOff }).or({}),
    selectionBehavior: oneOf('normal', 'highlightDependencies').or('normal'),
    taskAggregation: onOff.or('off'),
    taskDefaults: record({
      ...taskLook,
      progress: record(progressLook),
      baseline: record(baselineLook),
      overtime: record({ svgClassName: string, svgStyle: anything() }),
      downtime: record({ svgClassName: string, svgStyle: anything() }),
      attribute: record(attributeLook),
      overlap: record({ behavior: oneOf('auto', 'overlay'), offset: number }),
    }).or({}),
    /** Draws tasks instead of the default bars. */
    taskContent: renderer.or({}),
    /** Line that follows the pointer. */
    timeCursor: onOff.or('off'),
    tooltip: renderer.or({}),
    valueFormats: record({
      baselineDate: format,
      baselineEnd: format,
      baselineStart: format,
      date: format,
      downtimeEnd: format,
      downtimeStart: format,
      end: format,
      overtimeEnd: format,
      overtimeStart: format,
      progress: format,
      start: format,
    }).or({}),
    translations: record(Object.fromEntries(Object.keys(strings).map((key) => [key, string]))).or({}),
  },
  {
    methods: plxMethods,
    slots: [
      'rowMappingTemplate',
      'taskMappingTemplate',
      'referenceObjectMappingTemplate',
      'taskTemplate',
      'rowTemplate',
      'dependencyTemplate',
      'rowLabelTemplate',
      'dependencyContentTemplate',
      'taskContentTemplate',
      'tooltipTemplate',
    ],
    events: {
      kxViewportChange: {},
      kxMove: {},
      kxResize: {},
      kxScrollPositionChange: {},
      kxExpand: {},
      kxCollapse: {},
    },
  },
);
