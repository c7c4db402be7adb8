// The names that the core knows an element's kind by.

/** Buttons and the like: the core leaves them out of what it tells about a window. */
const CONTROLS: Record<string, string> = {
  button: 'AXButton',
  'push button': 'AXButton',
  'toggle button': 'AXButton',
  switch: 'AXCheckBox',
  'push button menu': 'AXMenuButton',
  'button menu': 'AXMenuButton',
  'combo box': 'AXPopUpButton',
  'menu item': 'AXMenuItem',
  'check menu item': 'AXMenuItem',
  'radio menu item': 'AXMenuItem',
  'tearoff menu item': 'AXMenuItem',
  menu: 'AXMenuBarItem',
  'check box': 'AXCheckBox',
  'radio button': 'AXRadioButton',
  'page tab': 'AXTab',
  arrow: 'AXDisclosureTriangle',
  slider: 'AXSlider',
  dial: 'AXSlider',
  'spin button': 'AXIncrementor',
  'progress bar': 'AXProgressIndicator',
  'level bar': 'AXProgressIndicator',
  'scroll bar': 'AXScrollBar',
  image: 'AXImage',
  icon: 'AXImage',
  'desktop icon': 'AXImage',
  canvas: 'AXImage',
}

const OTHERS: Record<string, string> = {
  list: 'AXList',
  'list box': 'AXList',
  'list item': 'AXRow',
  table: 'AXTable',
  'tree table': 'AXOutline',
  tree: 'AXOutline',
  'tree item': 'AXRow',
  'table row': 'AXRow',
  'table cell': 'AXCell',

  text: 'AXTextArea',
  terminal: 'AXTextArea',
  entry: 'AXTextField',
  'password text': 'AXTextField',
  label: 'AXStaticText',
  static: 'AXStaticText',
  paragraph: 'AXStaticText',
  heading: 'AXHeading',
  link: 'AXLink',
  'document web': 'AXWebArea',
  frame: 'AXWindow',
  window: 'AXWindow',
  dialog: 'AXWindow',
}

const CONTROL_ROLES = new Set(Object.values(CONTROLS))

export const roleName = (name: string): string => CONTROLS[name] ?? OTHERS[name] ?? 'AXGroup'
export const isControl = (role: string): boolean => CONTROL_ROLES.has(role)
