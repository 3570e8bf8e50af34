import { createBrowserHistory, createRootRoute, createRoute, createRouter, Outlet } from '@tanstack/react-router';
import { ContributionView, useContributions, useExclusiveContribution } from '@vorn/kernel/react';
import { mainPoint } from '@vorn/plugin-shell/contracts';
import { Button, EmptyState } from '@vorn/ui';
import { TriangleAlert } from 'lucide-react';
import { stringParams } from '../location/stringParams';
import { LateSettings } from '../settings/LateSettings';
import { useFirstRunShown } from '../ShellUi';
import { FrameLayout } from './FrameLayout';

/** A view that has crashed is passed over until the page has loaded anew. */
const CrashedMainView = () => (
  <EmptyState
    className="h-full"
    icon={<TriangleAlert />}
    title="This view stopped working"
    description="Sessions and agents go on in the background. Reload the window to continue."
  >
    <Button onClick={() => location.reload()}>Reload</Button>
  </EmptyState>
);

function HomeView() {
  const { winner } = useExclusiveContribution(mainPoint);
  const hasCrashed = useContributions(mainPoint).length > 0;
  if (winner) return <ContributionView contribution={winner} select={({ component }) => component} />;
  if (hasCrashed) return <CrashedMainView />;
  return (
    <EmptyState
      className="h-full"
      title="Nothing to show here"
      description="The shell is running, but no enabled plugin contributes a main view."
    />
  );
}

/** A link may lead here before there is anything to set: the page is there after the first run. */
const SettingsPage = () => (useFirstRunShown() ? null : <LateSettings />);

/** The settings lie over the home view, which stays as it is beneath them. */
const HomeLayout = () => (
  <>
    <HomeView />
    <Outlet />
  </>
);

/**
 * The path stands behind the `#` of the page's address. What the page has before it, also a search, is none of the
 * path's: the library's own history would add it.
 */
const createPathHistory = () =>
  createBrowserHistory({
    parseLocation() {
      const { pathname, search, hash } = new URL(location.hash.replace(/^#?\/*/, '/'), location.origin);
      // An address that was not set by the router has no state of its own yet.
      const state = history.state ?? { __TSR_index: 0 };
      return { href: pathname + search + hash, pathname, search, hash, state };
    },
    createHref: (path) => `#${path}`,
  });

/** The pages of the main window. */
export function createShellRouter() {
  const root = createRootRoute({
    component: () => (
      <FrameLayout>
        <Outlet />
      </FrameLayout>
    ),
    notFoundComponent: HomeView,
  });
  const home = createRoute({ getParentRoute: () => root, id: 'app', component: HomeLayout });
  const settings = createRoute({ getParentRoute: () => home, path: '/settings', component: SettingsPage });
  const routeTree = root.addChildren([
    home.addChildren([
      createRoute({ getParentRoute: () => home, path: '/', component: () => null }),
      settings.addChildren([
        createRoute({ getParentRoute: () => settings, path: '/$section', validateSearch: stringParams }),
      ]),
    ]),
  ]);
  // A view that crashes is the kernel's to recover from.
  return createRouter({ routeTree, history: createPathHistory(), disableGlobalCatchBoundary: true });
}

export type ShellRouter = ReturnType<typeof createShellRouter>;

/** Goes to a page by its path, as plugins and links name it. */
export type NavigateTo = (path: string, search?: Readonly<Record<string, string>>) => Promise<void>;

export const navigateTo =
  (router: ShellRouter): NavigateTo =>
  async (path, search = {}) => {
    await router.navigate({ to: path, search: { ...search } } as never);
  };
