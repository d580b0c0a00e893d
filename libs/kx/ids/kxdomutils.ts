export * as DomUtils from '../kernel/dom/domUtils.ts';
