package app.tavio.doctor;

import android.graphics.Color;
import android.os.Build;
import android.os.Bundle;
import android.view.View;
import android.view.ViewGroup;
import android.view.WindowManager;
import androidx.core.graphics.Insets;
import androidx.core.view.ViewCompat;
import androidx.core.view.WindowCompat;
import androidx.core.view.WindowInsetsCompat;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle savedInstanceState) {
        registerPlugin(PhonePlugin.class);
        super.onCreate(savedInstanceState);
        if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.VANILLA_ICE_CREAM) keepClearOfBars();
        if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.TIRAMISU) setRecentsScreenshotEnabled(false);
    }

    /**
     * Hides the open patient from the list of running apps. Before Android 13, only this flag does so. It also forbids
     * screenshots, so it is set only while the app is in the background.
     */
    @Override
    public void onPause() {
        if (Build.VERSION.SDK_INT < Build.VERSION_CODES.TIRAMISU) {
            getWindow().addFlags(WindowManager.LayoutParams.FLAG_SECURE);
        }
        super.onPause();
    }

    @Override
    public void onResume() {
        super.onResume();
        getWindow().clearFlags(WindowManager.LayoutParams.FLAG_SECURE);
    }

    /**
     * Keeps the web view clear of the system's bars and the keyboard. From Android 15 on, an app is drawn under them,
     * and older web views don't tell the page. The window's content shows behind the status bar, in the colour of the
     * page's title bar; the frame around the web view shows behind the others.
     */
    private void keepClearOfBars() {
        ViewGroup content = findViewById(android.R.id.content);
        View frame = content.getChildAt(0);
        content.setBackgroundColor(Color.WHITE);
        frame.setBackgroundColor(Color.WHITE);
        WindowCompat.getInsetsController(getWindow(), content).setAppearanceLightNavigationBars(true);
        ViewCompat.setOnApplyWindowInsetsListener(content, (view, insets) -> {
            Insets covered = insets.getInsets(
                WindowInsetsCompat.Type.systemBars() |
                WindowInsetsCompat.Type.displayCutout() |
                WindowInsetsCompat.Type.ime()
            );
            content.setPadding(0, covered.top, 0, 0);
            frame.setPadding(covered.left, 0, covered.right, covered.bottom);
            return WindowInsetsCompat.CONSUMED;
        });
    }
}
