import "../ui/theme.css";
import "./page/screens.css";
