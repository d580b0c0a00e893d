import { type ComponentType, createElement, render } from 'preact';
import { RootEnvironmentProvider } from '../environment/index.ts';
import './samples.css';

const environment = {};

/** Makes what fills a place in the workbench with a component, and returns what takes it out again. */
export const shower =
  (Sample: ComponentType) =>
  (host: HTMLElement): (() => void) => {
    render(
      <RootEnvironmentProvider environment={environment}>{createElement(Sample, null)}</RootEnvironmentProvider>,
      host,
    );
    return () => render(null, host);
  };
