// The columns of the two tables on styles, each as SQL declares it.

/** How often each style was used in each app. */
export const TONE_USAGE_TABLE = {
  key: 'TEXT PRIMARY KEY',
  user_uid: 'TEXT NOT NULL',
  package_id: 'TEXT NOT NULL',
  tone_uid: 'TEXT NOT NULL',
  rank_count: 'REAL NOT NULL',
  updated_at: 'INTEGER NOT NULL',
  last_synced_at: 'INTEGER',
  app_package_name: "TEXT NOT NULL DEFAULT ''",
}

/** The style that was last chosen in the widget for an app. */
export const WIDGET_SELECTION_TABLE = {
  key: 'TEXT PRIMARY KEY',
  user_uid: 'TEXT NOT NULL',
  package_id: 'TEXT NOT NULL',
  selected_tone_uid: 'TEXT NOT NULL',
  updated_at: 'INTEGER NOT NULL',
}
