// Classes
export { focusRing, invalidRing } from './styling/sharedClasses';
export { hearsKeys } from './styling/hearsKeys';
export { mergeClasses } from './styling/mergeClasses';
export { PageThemeContext, useIsOnCoveringPage } from './styling/pageTheme';
export type { PageTheme } from './styling/pageTheme';
export { styledPart } from './styling/styledPart';
export type { PartProps } from './styling/styledPart';
export { variants } from './styling/variants';
export type { VariantProps } from './styling/variants';
export {
  anchorWidthClass,
  listMaxHeightClass,
  menuIndicatorClass,
  menuIndicatorRowClass,
  menuInsetClass,
  menuLabelClass,
  menuRowClass,
  menuRowDisabledClass,
  menuRowHighlightClass,
  menuSeparatorClass,
  menuWidthClasses,
  popupSurfaceClass,
  wideMenuWidthClass,
} from './popups/popupClasses';

// Button
export { Button, buttonStyles } from './button/Button';
export { TipButton } from './button/TipButton';
export type { ButtonProps, ButtonVariants } from './button/Button';

// Files
export { LateFileIcon } from './trees/LateFileIcon';
export { ChangedOnDiskDialog } from './dialogs/ChangedOnDiskDialog';
export { CloseFileTabDialog } from './dialogs/CloseFileTabDialog';
export { OncePaused } from './dialogs/OncePaused';
export { ResourceActionMenuGroups } from './menus/ResourceActionMenuGroups';
export { revealActionTitle } from './menus/revealActionTitle';

// Dialog
export {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogOverlay,
  DialogPortal,
  DialogTitle,
} from './dialogs/Dialog';
export type { DialogContentProps } from './dialogs/Dialog';

// Alert dialog
export {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogOverlay,
  AlertDialogPortal,
  AlertDialogTitle,
} from './dialogs/AlertDialog';
export type { AlertDialogContentProps } from './dialogs/AlertDialog';

export { QuestionDialog } from './dialogs/QuestionDialog';
export { type DialogFrame, dialogRoot, useDialog } from './dialogs/useDialog';
export { useModalLayer } from './dialogs/useModalLayer';

// Sheet
export { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from './dialogs/Sheet';

// Dropdown menu
export {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from './menus/DropdownMenu';
export type { DropdownMenuContentProps, DropdownMenuItemProps } from './menus/DropdownMenu';

export { ChoiceSubmenu } from './menus/ChoiceSubmenu';
export { SortMenu } from './menus/SortMenu';
export type { Sorting } from './menus/SortMenu';

// Context menu
export { ContextMenu, ContextMenuContent, ContextMenuTrigger } from './menus/ContextMenu';
export type { ContextMenuContentProps } from './menus/ContextMenu';

// Command menu
export {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
  CommandSeparator,
  CommandShortcut,
  scoreCommand,
} from './commands/Command';
export { BranchMenu } from './commands/BranchMenu';
export { VirtualCommand, VirtualCommandInput, VirtualCommandList } from './commands/VirtualCommand';
export type { VirtualCommandGroup } from './commands/VirtualCommand';
export { CommandPalette } from './commands/CommandPalette';
export type { CommandPaletteProps } from './commands/CommandPalette';

// Popover
export {
  Popover,
  PopoverContent,
  PopoverDescription,
  PopoverHeader,
  PopoverTitle,
  PopoverTrigger,
} from './popups/Popover';

// Hover card
export { HoverCard, HoverCardContent, HoverCardTrigger } from './popups/HoverCard';

// Tooltip
export { LateTooltip } from './popups/LateTooltip';
export { skipSecondClick } from './popups/skipSecondClick';
export {
  createTooltipHandle,
  SharedTooltipTrigger,
  Tooltip,
  TooltipContent,
  TooltipProvider,
  TooltipTrigger,
} from './popups/Tooltip';
export type { TooltipContentProps, TooltipHandle } from './popups/Tooltip';

// Select
export {
  LabelledSelect,
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectScrollDownButton,
  SelectScrollUpButton,
  SelectTrigger,
  SelectValue,
} from './popups/Select';

// Combobox
export { Autocomplete } from './popups/Autocomplete';
export {
  Combobox,
  ComboboxClear,
  ComboboxContent,
  ComboboxEmpty,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
  ComboboxTrigger,
  ComboboxValue,
} from './popups/Combobox';
export type { ComboboxInputProps } from './popups/Combobox';

// Display
export { Alert, AlertAction, AlertDescription, AlertTitle } from './display/Alert';
export { AccountGate } from './display/AccountGate';
export { Avatar, AvatarFallback, AvatarGroup, AvatarGroupCount } from './display/Avatar';
export { Badge } from './display/Badge';
export type { BadgeProps } from './display/Badge';
export { Card, CardDescription, CardHeader, CardTitle } from './display/Card';
export { ColorSwatch } from './display/ColorSwatch';
export type { ColorSwatchProps } from './display/ColorSwatch';
export { CommandText } from './display/CommandText';
export { Empty, EmptyContent, EmptyDescription, EmptyHeader, EmptyIcon, EmptyState, EmptyTitle } from './display/Empty';
export { Kbd, KbdGroup } from './display/Kbd';
export { LoadingBars } from './display/LoadingBars';
export { LoadingOverlay } from './display/LoadingOverlay';
export { initialsOf } from './display/initials';
export { nameInText } from './display/nameInText';
export { ownCopy } from './display/ownCopy';
export { PathLabel } from './display/PathLabel';
export { Progress, ProgressIndicator, ProgressTrack } from './display/Progress';
export { Separator } from './display/Separator';
export { Skeleton, SkeletonBlock, SkeletonText } from './display/Skeleton';
export { Spinner } from './display/Spinner';
export { keepProcessReady, prepareProcess } from './frames/keepProcessReady';
export { paceEndlessAnimations } from './motion/paceEndlessAnimations';
export { formatElapsed, formatRelativeTime } from './display/timeLabels';
export { useTickingNow } from './display/useTickingNow';
export { toast, Toaster, useToasts } from './display/Toaster';
export { SavedToast } from './display/SavedToast';
export type { SavedToastProps } from './display/SavedToast';

// Logos
export { AnimatedVornLogo } from './logos/AnimatedVornLogo';
export { FernholdLogo } from './logos/FernholdLogo';
export { ProviderLogo } from './logos/ProviderLogo';
export { VornGlyph } from './logos/VornGlyph';
export { VornLogoMark } from './logos/VornLogoMark';

// Collapsible
export { Collapsible, CollapsibleContent, CollapsibleTrigger } from './display/Collapsible';

// External link
export { ExternalLink } from './display/ExternalLink';
export type { ExternalLinkProps } from './display/ExternalLink';

// Appearance of a window
export { applyTheme } from './appearance/applyTheme';
export { forgetFirstFrame, rememberFirstFrame } from './appearance/firstFrame';
export { hasFirstWords, takeFirstWords, takeTypedEarly } from './appearance/typedEarly';
export { createWindowTheme } from './appearance/windowTheme';
export type { WindowThemeRuntime } from './appearance/windowTheme';

// Form controls
export { Checkbox } from './forms/Checkbox';
export {
  Field,
  FieldContent,
  FieldDescription,
  FieldError,
  FieldGroup,
  FieldLabel,
  FieldLegend,
  FieldSet,
  FormLabel,
} from './forms/Field';
export { Input, Textarea } from './forms/Input';
export {
  InputGroup,
  InputGroupAddon,
  InputGroupButton,
  InputGroupInput,
  InputGroupText,
  InputGroupTextarea,
} from './forms/InputGroup';
export { RadioGroup, RadioGroupItem } from './forms/RadioGroup';
export { RenameField } from './forms/RenameField';
export { SearchBox } from './forms/SearchBox';
export { Slider, SliderThumb } from './forms/Slider';
export { Switch } from './forms/Switch';
export { Toggle, toggleStyles } from './forms/Toggle';
export type { ToggleVariants } from './forms/Toggle';
export { ToggleGroup, ToggleGroupItem } from './forms/ToggleGroup';

// Colour picker
export { AccentColorPicker } from './color/AccentColorPicker';
export type { AccentSwatch, CustomColor } from './color/AccentColorPicker';

// Long lists
export { VirtualList } from './lists/VirtualList';
export type { VirtualListHandle } from './lists/VirtualList';
export { VirtualTable } from './lists/VirtualTable';
export type { RowPlace } from './lists/VirtualTable';

// Layout and navigation
export { doubtLine, isRestOfEnter, isRestOfPress } from './keyboard/doubtedLine';
export { focusFrame } from './keyboard/focusFrame';
export { focusedPlace, placeOf } from './keyboard/focusedPlace';
export { hearAll, isLate } from './keyboard/keepKeysInOrder';
export {
  passInOrder,
  takeLateKeys,
  tellPointerElsewhere,
  typeLateKeys,
  typeLateKeysWith,
  whenPassed,
} from './keyboard/lateKeys';
export { OPENING_MS, type PassKey, type PassPaste, useKeyboardOnItsWay } from './keyboard/useKeyboardOnItsWay';
export { frameLeftForDialog, useKeysForDialog } from './keyboard/useKeysForDialog';
export { copyKey, isTyped, type Keys, nextFrame, typeKeys, typeWords } from './keyboard/typeKeys';
export { isByPerson } from './keyboard/unnamedKeys';
export { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from './layout/Accordion';
export {
  Breadcrumb,
  BreadcrumbItem,
  BreadcrumbLink,
  BreadcrumbList,
  BreadcrumbPage,
  BreadcrumbSeparator,
} from './layout/Breadcrumb';
export { ButtonGroup, ButtonGroupSeparator } from './layout/ButtonGroup';
export { betweenSteps } from './layout/drawing';
export { Later, UnseenContext } from './layout/Later';
export { lateView, LoadingContext } from './layout/lateView';
export { PaneStatusDot, PaneTabsList, PaneTabsTrigger, paneTabStates } from './layout/PaneTabs';
export { ResizableHandle, ResizablePanel, ResizablePanelGroup } from './layout/Resizable';
export type { ResizableHandleProps } from './layout/Resizable';
export { resizeStep } from './layout/resizeStep';
export { ScrollArea, ScrollBar } from './layout/ScrollArea';
export { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from './layout/Table';
export { Tabs, TabsContent, TabsList, TabsTrigger } from './layout/Tabs';

// Items, summary cards and settings
export { Item, ItemActions, ItemContent, ItemDescription, ItemGroup, ItemMedia, ItemTitle } from './items/Item';
export type { ItemProps } from './items/Item';
export { SettingsFold, SettingsList, SettingsRow } from './items/SettingsRow';
export { SummaryCard } from './items/SummaryCard';

// Settings pages
export { BreadcrumbTrailContext, createBreadcrumbTrail, useSettingsBreadcrumbs } from './settings/breadcrumbTrail';
export type { BreadcrumbTrail, RegisteredCrumbs, SettingsCrumb } from './settings/breadcrumbTrail';
export { scrollIntoScrollParent } from './settings/scrollIntoScrollParent';
export { HeadingSlotsContext, SectionInformationContext, SettingTargetContext } from './settings/settingsContexts';
export type { HeadingSlots, SectionInformation, SettingTargetState } from './settings/settingsContexts';
export { DaysOption, SettingOption, SettingOptions } from './settings/SettingOption';
export { SettingRow } from './settings/SettingRow';
export { SettingSwitchRow } from './settings/SettingSwitchRow';
export { SettingsSectionHeading } from './settings/SettingsSectionHeading';
export { focusFirstControl, SettingTarget, useSettingTarget } from './settings/SettingTarget';
export { useSettingsDraft } from './settings/useSettingsDraft';
export type { DraftComparison } from './settings/useSettingsDraft';

// Markdown
export { findLinkedPlace } from './markdown/findLinkedPlace';
export { markdownComponents, MarkdownLink } from './markdown/markdownComponents';
export type { MarkdownComponents } from './markdown/markdownComponents';
export { applyMarkdownExtensions } from './markdown/markdownExtensions';
export type { MarkdownExtension, RemarkPlugins } from './markdown/markdownExtensions';

// Find in pane
export { FindBar } from './find/FindBar';
export type { FindBarProps } from './find/FindBar';
export { FindScope, useIsFindOpen } from './find/FindScope';
export { describeFindCount, isFindShortcut, resolveFindScope } from './find/findTarget';
export { findTextRanges, pickActiveMatch, readSelectionSeed, scrollRangeIntoView } from './find/textSearch';

// Questionnaire
export { Questionnaire } from './questionnaire/Questionnaire';
export type {
  QuestionnaireButtonProps,
  QuestionnaireChoiceProps,
  QuestionnaireInputProps,
  QuestionnaireItemProps,
  QuestionnaireRootProps,
} from './questionnaire/Questionnaire';
export type { QuestionnaireItemDefinition } from './questionnaire/QuestionnaireState';
export {
  StyledQuestionnaire,
  StyledQuestionnaireChoice,
  StyledQuestionnaireChoiceDescription,
  StyledQuestionnaireChoices,
  StyledQuestionnaireError,
  StyledQuestionnaireInput,
  StyledQuestionnaireItem,
  StyledQuestionnaireNext,
  StyledQuestionnairePrevious,
  StyledQuestionnaireProgress,
  StyledQuestionnaireSubmit,
  StyledQuestionnaireTitle,
} from './questionnaire/StyledQuestionnaire';

// Sidebar
export { Sidebar } from './sidebar/Sidebar';
export type { SidebarProps } from './sidebar/Sidebar';
export { useSheetLeaves, useSidebar } from './sidebar/sidebarContext';
export {
  SidebarMenu,
  SidebarMenuBadge,
  SidebarMenuButton,
  sidebarMenuButtonVariants,
  SidebarMenuItem,
} from './sidebar/SidebarMenu';
export type { SidebarMenuButtonProps } from './sidebar/SidebarMenu';
export {
  SidebarContent,
  SidebarFooter,
  SidebarGroupLabel,
  SidebarHeader,
  SidebarInset,
  SidebarSearch,
} from './sidebar/SidebarParts';
export { SidebarProvider } from './sidebar/SidebarProvider';
export { SidebarRail } from './sidebar/SidebarRail';
export { SidebarTrigger } from './sidebar/SidebarTrigger';
