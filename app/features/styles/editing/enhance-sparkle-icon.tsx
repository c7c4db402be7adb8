/** The two stars on the button "Enhance Prompt". */
export const EnhanceSparkleIcon = () => (
  <svg width="10" height="12" viewBox="0 0 10 12" fill="currentColor" aria-hidden="true">
    <path d="M4 3.5 5 6.8 8 8 5 9.2 4 12.5 3 9.2 0 8 3 6.8Z" transform="translate(0 -.5)" />
    <path d="M8 0 8.6 1.7 10 2.3 8.6 2.9 8 4.6 7.4 2.9 6 2.3 7.4 1.7Z" />
  </svg>
)
