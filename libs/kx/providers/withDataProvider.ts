/*
 * Connects a component that only knows a list of rows to a data provider. After mounting, the
 * wrapper creates a handler, which reports rows through a callback into the state, and rendering
 * passes that state on. A handler belongs to one provider, so it's destroyed when the provider is
 * replaced or the component is unmounted.
 */
import { Component, type ComponentClass, type ComponentType, createElement } from 'preact';
import type { DataProvider } from './contract.ts';
import { type AddBusyState, DataProviderHandler, type HandlerItem } from './dataProviderHandler.ts';

export interface DataProviderProps {
  readonly data?: DataProvider | undefined;
  readonly addBusyState: AddBusyState;
}

interface FetchedData {
  readonly fetchedData: readonly HandlerItem[];
}

type PropsWithItems<Name extends string> = Readonly<Record<Name, readonly HandlerItem[]>>;

/**
 * Returns a component that fetches all rows of the provider in `data`, and passes them to the given component in the
 * named property.
 */
export function withDataProvider<Name extends string, Props extends PropsWithItems<Name>>(
  component: ComponentType<Props>,
  propertyName: Name,
): ComponentClass<Omit<Props, Name | keyof DataProviderProps> & DataProviderProps, FetchedData>;
export function withDataProvider(component: ComponentType<object>, propertyName: string) {
  return class extends Component<DataProviderProps, FetchedData> {
    static override readonly displayName =
      `WithDataProvider(${component.displayName || component.name || 'Component'})`;

    /**
     * Empty rather than undefined, so the inner component gets a list on its first render, before
     * rows have arrived.
     */
    override state: FetchedData = { fetchedData: [] };
    #handler: DataProviderHandler | undefined;

    override componentDidMount(): void {
      this.#createHandler();
    }

    override componentDidUpdate(previousProps: DataProviderProps): void {
      // Updates caused by new rows end here as well. Without this check, each setState from the
      // handler would create another handler.
      if (previousProps.data === this.props.data) return;
      this.#handler?.destroy();
      this.#createHandler();
    }

    override componentWillUnmount(): void {
      this.#handler?.destroy();
    }

    override render() {
      // Takes out the wrapper's own properties. The rows are added after the others, so they win
      // over a property with the same name.
      const { data: _data, addBusyState: _addBusyState, ...others } = this.props;
      return createElement(component, { ...others, [propertyName]: this.state.fetchedData });
    }

    #createHandler(): void {
      const { data, addBusyState } = this.props;
      // Without a provider the field becomes undefined, so the handler that was destroyed before
      // isn't destroyed again on unmounting.
      this.#handler =
        data &&
        new DataProviderHandler(data, addBusyState, {
          onDataUpdated: (fetchedData) => this.setState({ fetchedData }),
        });
    }
  };
}
