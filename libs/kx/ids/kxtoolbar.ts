export { Toolbar, type ToolbarOptions } from '../controls/toolbar/toolbar.ts';
