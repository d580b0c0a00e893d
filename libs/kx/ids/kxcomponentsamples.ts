export * from 'vdom-components/samples';
