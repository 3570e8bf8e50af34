import { type QueryClient, QueryClientProvider } from '@tanstack/react-query';
import type { ComponentType } from 'react';

/** The view with the window's answers about repositories within its reach. */
export const WithRepositoryQueries = <Props extends object>(queries: QueryClient, View: ComponentType<Props>) =>
  function RepositoryView(props: Props) {
    return (
      <QueryClientProvider client={queries}>
        <View {...props} />
      </QueryClientProvider>
    );
  };
