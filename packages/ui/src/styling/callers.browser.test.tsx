/*
 * Renders each listed part with the same foreign marks and checks that the caller's slot, role,
 * label and padding win over its own. A part added to either list below is tested under its name.
 */
import { createElement, type ElementType } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import {
  Alert,
  Badge,
  BreadcrumbLink,
  Button,
  Checkbox,
  Field,
  Input,
  InputGroup,
  Item,
  Progress,
  Separator,
  Switch,
  Tabs,
  Toggle,
} from '../index';
import '../styles.css';

const parts = { Alert, Badge, BreadcrumbLink, Button, Checkbox, Field, Input, InputGroup, Item };
const moreParts = { Progress, Separator, Switch, Tabs, Toggle };

test.each(Object.entries({ ...parts, ...moreParts }))(
  "%s gives way to its caller's marks and classes",
  async (_, part) => {
    // An unusual padding, so that a measured 7px can hardly come from the part's own classes.
    const given = {
      'data-slot': 'own',
      role: 'note',
      'aria-label': 'Own',
      className: 'pl-[7px]',
      'data-testid': 'part',
    };
    const { getByTestId } = await render(createElement<Record<string, unknown>>(part as ElementType, given));
    const element = getByTestId('part').element() as HTMLElement;
    expect([element.dataset['slot'], element.role, element.ariaLabel]).toEqual(['own', 'note', 'Own']);
    expect(getComputedStyle(element).paddingLeft).toBe('7px');
  },
);
