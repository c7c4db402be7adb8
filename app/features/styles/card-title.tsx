/** A longer name is cut, and told in full to whoever points at it. */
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
