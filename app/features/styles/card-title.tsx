/** The longest name that fits into a card. A longer one is cut, and shown in full to whoever points at it. */
const FITS = 22

export const CardTitle = ({ name, className }: { name: string; className: string }) => (
  <h3
    dir="auto"
    className={`truncate text-lead font-semibold ${className}`}
    title={name.length > FITS ? name : undefined}
  >
    {name}
  </h3>
)
