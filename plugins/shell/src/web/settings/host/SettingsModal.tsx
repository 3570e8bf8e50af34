import { useLocation, useNavigate } from '@tanstack/react-router';
import {
  BreadcrumbTrailContext,
  Button,
  createBreadcrumbTrail,
  Dialog,
  DialogClose,
  DialogContent,
  HeadingSlotsContext,
} from '@vorn/ui';
import { X } from 'lucide-react';
import { useLayoutEffect, useMemo, useRef, useState } from 'react';
import { useKeyboardAfterwards } from '../../useKeyboardAfterwards';
import { useSettingsSearchShortcut } from '../search/useSettingsSearchShortcut';
import { SettingsBreadcrumbBar } from './SettingsBreadcrumbBar';
import { SettingsIndexRedirect } from './SettingsIndexRedirect';
import { SettingsSectionRoute } from './SettingsSectionRoute';
import { useSettingsSections } from './settingsSections';
import { SettingsSidebar } from './SettingsSidebar';

/** A new page begins at its top, unless a setting brings itself into view. */
function useScrollToTop(path: string, hasTarget: boolean) {
  const area = useRef<HTMLDivElement>(null);
  const hasTargetNow = useRef(hasTarget);
  useLayoutEffect(() => {
    hasTargetNow.current = hasTarget;
  });
  useLayoutEffect(() => {
    const toTop = () => area.current?.scrollTo({ top: 0, behavior: 'instant' });
    toTop();
    if (hasTargetNow.current) return undefined;
    // Once more when the page has laid itself out.
    const frame = requestAnimationFrame(toTop);
    return () => cancelAnimationFrame(frame);
  }, [path]);
  return area;
}

/** The settings of all plugins, over the page that was shown before. */
export function SettingsModal() {
  const navigate = useNavigate();
  // The router's parameters can be a moment ahead of its location, and the wanted setting would be missed.
  const path = useLocation({ select: ({ pathname }) => pathname });
  const [isHere, shownId] = /^\/settings(?:\/([^/]+))?\/?$/.exec(path) ?? [];
  const setting = useLocation({ select: ({ search }) => (search as { setting?: unknown }).setting });
  const target = typeof setting === 'string' ? setting : undefined;
  const section = useSettingsSections().find(({ id }) => id === shownId);

  const frame = useRef<HTMLDivElement>(null);
  const start = useRef<HTMLSpanElement>(null);
  const [trail] = useState(createBreadcrumbTrail);
  const [title, setTitle] = useState<HTMLElement | null>(null);
  const [description, setDescription] = useState<HTMLElement | null>(null);
  const [actions, setActions] = useState<HTMLElement | null>(null);
  const slots = useMemo(() => ({ title, description, actions }), [title, description, actions]);
  const pageArea = useScrollToTop(path, target !== undefined);
  useSettingsSearchShortcut(frame);
  useKeyboardAfterwards();

  const close = () => {
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement && frame.current?.contains(activeElement)) activeElement.blur();
    void navigate({ to: '/' });
  };
  return (
    <Dialog open disablePointerDismissal onOpenChange={(isOpen) => !isOpen && close()}>
      <DialogContent
        ref={frame}
        initialFocus={start}
        aria-label="Settings"
        showCloseButton={false}
        overlayClassName="transition-none"
        className="inset-x-4 top-[calc(var(--title-bar-height)+16px)] bottom-4 m-auto max-h-240 w-auto max-w-320 translate-none grid-cols-[calc(102px+10em)_minmax(0,1fr)] gap-0 overflow-hidden bg-background p-0 transition-none max-md:grid-cols-[48px_minmax(0,1fr)] sm:max-w-320 dark:bg-card"
      >
        {/* A screen reader reads all of what the keyboard comes to, which would be the whole page. */}
        <span ref={start} tabIndex={-1} className="sr-only">
          {section?.metadata.title}
        </span>
        <SettingsSidebar />
        {/* What a page places absolutely stays in view while the page is scrolled, and below the opened sidebar. */}
        <div className="relative isolate col-start-2 flex min-h-0 flex-col">
          <header className="flex h-12 flex-none items-center justify-between gap-2 pr-3 pl-8 max-md:pl-4">
            <SettingsBreadcrumbBar trail={trail} section={section} titleSlot={setTitle} />
            <DialogClose
              render={
                <Button
                  variant="ghost"
                  size="icon-sm"
                  aria-label="Close settings"
                  className="text-muted-foreground hover:text-foreground"
                />
              }
            >
              <X className="size-4" />
            </DialogClose>
          </header>
          {/* With the gutter of 8 px its words begin where the title does. */}
          <div
            ref={pageArea}
            className="flex min-h-0 flex-1 flex-col overflow-y-auto px-6 pt-3 pb-8 [scrollbar-gutter:stable_both-edges] max-md:px-2 [&::-webkit-scrollbar-track]:mb-2"
          >
            <div className="mx-auto flex w-full max-w-174 flex-none flex-wrap justify-between gap-x-4">
              <div ref={setDescription} className="min-w-0 flex-1 basis-40 not-empty:mb-5" />
              {/* Buttons reach beyond the line, so that what follows begins where it does without them. */}
              <div
                ref={setActions}
                className="flex h-[calc(var(--app-ui-text-size)+7px)] flex-none items-center gap-2 not-empty:mb-5 empty:hidden"
              />
            </div>
            <HeadingSlotsContext value={slots}>
              <BreadcrumbTrailContext value={trail}>
                {/* With its heading in place at once, a page doesn't move while a setting is brought into view. The words of a
                    notice stand on the axis of the lists below it. */}
                {isHere && title && description && actions && (
                  <div className="mx-auto grid w-full max-w-174 grid-cols-1 content-start gap-6 [&_[data-slot=alert]]:px-4">
                    {shownId === undefined ? (
                      <SettingsIndexRedirect setting={target} />
                    ) : (
                      <SettingsSectionRoute id={shownId} section={section} setting={target} />
                    )}
                  </div>
                )}
              </BreadcrumbTrailContext>
            </HeadingSlotsContext>
          </div>
        </div>
      </DialogContent>
    </Dialog>
  );
}
