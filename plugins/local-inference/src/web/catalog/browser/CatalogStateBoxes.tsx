/*
 * Builds the boxes that take the place of the model list when there is nothing to list: a sign-in
 * prompt, a load failure and an empty catalog. All three fill in the same `StateBox` and hold no
 * state; the caller passes in the progress and gets the clicks back.
 */
import { Button, Empty, EmptyContent, EmptyDescription, EmptyHeader, EmptyIcon, EmptyTitle } from '@vorn/ui';
import { ExternalLink, Library, LogIn, RotateCw, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';

interface StateBoxProps {
  icon: ReactNode;
  title: string;
  text: string;
  /**
   * Set for a load failure alone, so that screen readers announce it when it appears.
   */
  role?: 'alert';
  /**
   * Buttons for the box. Without them the whole content row is left out too, as in `CatalogEmpty`.
   */
  children?: ReactNode;
}

const StateBox = ({ icon, title, text, role, children }: StateBoxProps) => (
  <Empty role={role} className="min-h-72">
    <EmptyHeader>
      <EmptyIcon variant="icon">{icon}</EmptyIcon>
      <EmptyTitle>{title}</EmptyTitle>
      <EmptyDescription>{text}</EmptyDescription>
    </EmptyHeader>
    {children && <EmptyContent className="flex-row justify-center">{children}</EmptyContent>}
  </Empty>
);

interface CatalogSignInProps {
  title: string;
  /**
   * While true, the sign-in button is disabled against a second start, and Cancel is shown beside
   * it.
   */
  isSigningIn: boolean;
  onSignIn: () => void;
  onCancel: () => void;
}

export const CatalogSignIn = ({ title, isSigningIn, onSignIn, onCancel }: CatalogSignInProps) => (
  <StateBox
    icon={<LogIn />}
    title={`Sign in to ${title}`}
    text={`The model catalog uses your ${title} account. Sign in to browse and download models.`}
  >
    <Button variant="outline" disabled={isSigningIn} onClick={onSignIn}>
      <ExternalLink data-icon="inline-start" />
      {isSigningIn ? 'Waiting for browser…' : `Sign in to ${title}`}
    </Button>
    {isSigningIn && (
      <Button variant="ghost" onClick={onCancel}>
        Cancel
      </Button>
    )}
  </StateBox>
);

export const CatalogLoadError = ({ message, onRetry }: { message: string; onRetry: () => void }) => (
  <StateBox icon={<TriangleAlert />} title="Could not load models" text={message} role="alert">
    <Button variant="outline" onClick={onRetry}>
      <RotateCw data-icon="inline-start" />
      Try again
    </Button>
  </StateBox>
);

export const CatalogEmpty = ({ title }: { title: string | undefined }) => (
  <StateBox
    icon={<Library />}
    title="No models available"
    text={title === undefined ? 'No models are available.' : `Your ${title} account has no models available.`}
  />
);
