/*
 * Shows its children until one of them throws while rendering, then passes the error to `onError`
 * and puts a retry button in their place. Pressing it clears the flag, so the children mount anew
 * and may fail again.
 */
import { Button } from '@vorn/ui';
import { Component, type ReactNode } from 'react';

interface Props {
  onError: (error: unknown) => void;
  children?: ReactNode;
}

/** Keeps a view that fails from taking the window with it. */
export class ContributionErrorBoundary extends Component<Props, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown) {
    this.props.onError(error);
  }

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <Button variant="ghost" size="sm" onClick={() => this.setState({ hasFailed: false })}>
        Something went wrong. Try again
      </Button>
    );
  }
}
