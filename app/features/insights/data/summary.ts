/*
 * Flattens an activity answer into the one object that the cards read, adding figures worked out
 * from its days.
 */
import type { DayTopApp, UserActivity } from './answers'
import { findActiveTimeWindow, findMostUsedApp, type TimeWindow } from './habits'

const USUAL_MONTHS = 12

/** What the page shows of somebody's activity. */
export interface InsightsSummary
  extends Pick<
    UserActivity,
    'currentStreak' | 'longestStreak' | 'days' | 'today' | 'rangeStart' | 'dailyWords' | 'desktopUsage'
  > {
  /** The time that somebody has spoken on these days, in seconds. */
  totalVoiceTime: number
  totalWordsDictated: number
  totalApps: number
  timeSavedSeconds: number
  activeWindow: TimeWindow | null
  mostUsedApp: DayTopApp | null
  /**
   * The months that the figures cover. An answer with 0 months gives 12.
   */
  windowMonths: number
}

/**
 * Takes `stats` and `months` out first, so the spread passes on only the remaining fields, and the
 * stats land beside them.
 */
export function summarizeActivity({ stats, months, ...activity }: UserActivity): InsightsSummary {
  const { days } = activity
  return {
    ...activity,
    ...stats,
    totalVoiceTime: days.reduce((total, { sttSeconds }) => total + sttSeconds, 0),
    activeWindow: findActiveTimeWindow(days),
    mostUsedApp: findMostUsedApp(days),
    windowMonths: months || USUAL_MONTHS,
  }
}
